import { MOST_ELEMENTS, escapeText } from './markup';

/** Signs in which there can't be many, whatever they are. */
const STEP = 250;

/**
 * The text, or its words alone when reading it would hold up the phone: tags that are left open are there again in each line
 * after them, so a short text can come to millions of elements.
 */
export function readableMarkup(text: string | null | undefined): string {
  if (!text || text.length <= STEP) return text ?? '';
  const page = document.implementation.createHTMLDocument();
  const elements = page.getElementsByTagName('*');
  for (let start = 0; start < text.length; start += STEP) {
    page.write(text.slice(start, start + STEP));
    if (elements.length > MOST_ELEMENTS) return escapeText(text.replace(/<[^<>]*>/g, ' '));
  }
  return text;
}
