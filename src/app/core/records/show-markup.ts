/**
 * Returns the text without its HTML tags. The parser runs no scripts and loads nothing. It only gets the words, as it
 * could take minutes for unclosed tags.
 */
export function wordsOf(text: string | null | undefined): string {
  const words = (text ?? '').replace(/<[a-z/!?][^<>]*>?/gi, '').replaceAll('<', '&lt;');
  return new DOMParser().parseFromString(words, 'text/html').body.textContent;
}

/**
 * Shows a formatted text in an element. The code that makes HTML safe is large and most
 * texts don't need it, so it loads on demand. Until then, only the words show.
 */
export async function showMarkup(element: Element, text: string | null | undefined): Promise<void> {
  const words = wordsOf(text);
  element.textContent = words;
  if (!text || words === text) return;
  const { cleanMarkup } = await import('./clean-markup');
  // The element may be showing a newer text.
  if (element.textContent === words) element.innerHTML = cleanMarkup(text);
}
