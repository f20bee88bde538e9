import { readableMarkup } from './readable-markup';

/** The words of a written text. Nothing runs or loads in a document that is parsed for them. */
export const wordsOf = (text: string | null | undefined): string =>
  new DOMParser().parseFromString(readableMarkup(text), 'text/html').body.textContent;

/**
 * Shows a written text in an element, cleaned. The cleaner is larger than a page and most texts have no markup, so the
 * app starts without it: until it has come, only the words show.
 */
export async function showMarkup(element: Element, text: string | null | undefined): Promise<void> {
  const words = wordsOf(text);
  element.textContent = words;
  if (!text || words === text) return;
  const { cleanMarkup } = await import('./clean-markup');
  // Another text may have taken the place.
  if (element.textContent === words) element.innerHTML = cleanMarkup(text);
}
