/**
 * Returns the text without its HTML tags. The parsed document runs no scripts and loads nothing. It gets no tags, as
 * reading them could take minutes.
 */
export const wordsOf = (text: string | null | undefined): string =>
  new DOMParser().parseFromString(
    (text ?? '').replace(/<[a-z/!?][^<>]*>?/gi, '').replaceAll('<', '&lt;'),
    'text/html',
  ).body.textContent;

/**
 * Shows a written text in an element, with its formatting. The code that makes HTML safe is large and most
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
