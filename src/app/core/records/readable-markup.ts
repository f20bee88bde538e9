import { MOST_ATTRIBUTES, MOST_ELEMENTS, MOST_NESTED, escapeText } from './markup';

/** The number of characters to read at a time: too few to contain many elements. */
const STEP = 250;

/**
 * Returns the text, or only its words if parsing the HTML would freeze the phone. Browsers repeat unclosed
 * tags in every following paragraph, so a short text can produce millions of elements.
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
    if (isHeavy()) return wordsOnly(text);
  }
  return [...elements].some(hasManyAttributes) ? wordsOnly(text) : text;
}

const wordsOnly = (text: string) => escapeText(text.replace(/<[^<>]*>/g, ' '));

const hasManyAttributes = (element: Element | null) => (element?.attributes.length ?? 0) > MOST_ATTRIBUTES;

function depthOf(element: Element | null | undefined): number {
  let depth = 0;
  for (let outer = element; outer; outer = outer.parentElement) depth++;
  return depth;
}
