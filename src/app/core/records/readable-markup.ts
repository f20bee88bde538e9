import { escapeText } from './markup';

/** Elements of a text. A book has fewer. */
const MOST = 50_000;
/** Signs in which there can't be many, whatever they are. */
const STEP = 1000;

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
    if (elements.length > MOST) return escapeText(text.replace(/<[^<>]*>/g, ' '));
  }
  return text;
}
