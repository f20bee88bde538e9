import { defaultTreeAdapter, parseFragment } from 'parse5';
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import {
  escapeText,
  MOST_ATTRIBUTES,
  MOST_ELEMENTS,
  MOST_NESTED,
} from '../../src/app/core/records/markup.ts';
import { embeddedPixels, isTooLarge } from '../../src/app/core/records/pictures.ts';
import { refuse } from './refusal.ts';

/**
 * Parses markup and refuses too much of it. Tags that aren't closed are repeated on each following line, so a short
 * text can create millions of elements.
 */
export function parse(markup: string): Tree.DocumentFragment {
  let [count, depth, pixels] = [0, 0, 0];
  const treeAdapter = {
    ...defaultTreeAdapter,
    createElement: (...element: Parameters<typeof defaultTreeAdapter.createElement>) => {
      const [name, , attributes] = element;
      if (++count > MOST_ELEMENTS || depth > MOST_NESTED || attributes.length > MOST_ATTRIBUTES)
        throw refuse('Please use less formatting in this text.');
      const source = name === 'img' && attributes.find((attribute) => attribute.name === 'src');
      if (source) pixels += embeddedPixels(source.value);
      if (pixels === Infinity)
        throw refuse("A picture in this text can't be shown. Please use a PNG, JPEG, GIF or WebP file.");
      if (isTooLarge(pixels))
        throw refuse('The pictures in this text are too large. Please use smaller ones.');
      return defaultTreeAdapter.createElement(...element);
    },
    onItemPush: () => void depth++,
    onItemPop: () => void depth--,
  };
  return parseFragment(markup, { treeAdapter });
}

const LINES = ['p', 'div', 'li', 'br', 'tr', 'h1', 'h2', 'h3', 'h4'];
const HIDDEN = ['script', 'style', 'template', 'title'];

/** Kept because a message to all clients is read once for each of them. */
let latest = { markup: '', words: '' };

/** The plain text of a formatted text. */
export function wordsOf(markup: string): string {
  if (markup !== latest.markup) {
    const words = read(parse(markup))
      .replace(/\n{3,}/g, '\n\n')
      .trim();
    latest = { markup, words };
  }
  return latest.words;
}

function read(node: Tree.Node): string {
  if ('value' in node) return node.value;
  if ('tagName' in node && HIDDEN.includes(node.tagName)) return '';
  const words = 'childNodes' in node ? node.childNodes.map(read).join('') : '';
  return 'tagName' in node && LINES.includes(node.tagName) ? `${words}\n` : words;
}

/** Converts plain text to markup, keeping its line breaks. */
export const asMarkup = (text: string): string => escapeText(text).replace(/\r?\n/g, '<br/>');
