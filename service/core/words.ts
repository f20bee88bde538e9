import { parseFragment } from 'parse5';
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import { escapeText } from '../../src/app/core/records/markup.ts';
import { simplifyMarkup } from '../../src/app/core/records/simple-markup.ts';

export const parse = (markup: string): Tree.DocumentFragment => parseFragment(simplifyMarkup(markup).markup);

const LINES = ['p', 'div', 'li', 'br', 'tr', 'h1', 'h2', 'h3', 'h4'];
/** The cells of a table need a space between them. */
export const CELLS = ['td', 'th'];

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
  const words = 'childNodes' in node ? node.childNodes.map(read).join('') : '';
  if (!('tagName' in node)) return words;
  if (LINES.includes(node.tagName)) return `${words}\n`;
  return CELLS.includes(node.tagName) ? `${words} ` : words;
}

/** Converts plain text to markup, keeping its line breaks. */
export const asMarkup = (text: string): string => escapeText(text).replace(/\r?\n/g, '<br/>');
