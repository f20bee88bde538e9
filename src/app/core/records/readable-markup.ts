import { MOST_ATTRIBUTES, MOST_ELEMENTS, MOST_NESTED, escapeText } from './markup';

/** Signs in which there can't be many, whatever they are. */
const STEP = 250;

/**
 * The text, or its words alone if reading it would hold up the phone: tags that are left open are there again in each line
 * after them, so a short text can come to millions of elements.
 */
export function readableMarkup(text: string | null | undefined): string {
  if (!text || text.length <= STEP) return text ?? '';
  const page = document.implementation.createHTMLDocument();
  const elements = page.getElementsByTagName('*');
  const isHeavy = () =>
    elements.length > MOST_ELEMENTS ||
    // Each further <body> adds its attributes to the first one.
    [page.documentElement, page.body].some(hasManyAttributes) ||
    depthOf(elements[elements.length - 1]) > MOST_NESTED;
  for (let start = 0; start < text.length; start += STEP) {
    page.write(text.slice(start, start + STEP));
    if (isHeavy()) return wordsAlone(text);
  }
  return [...elements].some(hasManyAttributes) ? wordsAlone(text) : text;
}

const wordsAlone = (text: string) => escapeText(text.replace(/<[^<>]*>/g, ' '));

const hasManyAttributes = (element: Element | null) => (element?.attributes.length ?? 0) > MOST_ATTRIBUTES;

function depthOf(element: Element | null | undefined): number {
  let depth = 0;
  for (let outer = element; outer; outer = outer.parentElement) depth++;
  return depth;
}
