import { parseFragment } from 'parse5';
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import { escapeText } from '../../src/app/core/records/markup.ts';

const LINES = ['p', 'div', 'li', 'br', 'tr', 'h1', 'h2', 'h3', 'h4'];
const SILENT = ['script', 'style', 'template', 'title'];

/** What a written text says, without its looks. */
export const wordsOf = (markup: string): string =>
  read(parseFragment(markup))
    .replace(/\n{3,}/g, '\n\n')
    .trim();

function read(node: Tree.Node): string {
  if ('value' in node) return node.value;
  if ('tagName' in node && SILENT.includes(node.tagName)) return '';
  const words = 'childNodes' in node ? node.childNodes.map(read).join('') : '';
  return 'tagName' in node && LINES.includes(node.tagName) ? `${words}\n` : words;
}

/** A plain text as markup that reads like it, line by line. */
export const asMarkup = (text: string): string => escapeText(text).replace(/\r?\n/g, '<br/>');
