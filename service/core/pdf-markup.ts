/*
 * Walks a parsed HTML tree depth first and collects its text as styled pieces of lines for
 * pdfmake. `linesOf` keeps one current line, which ends at block elements, at lists and before it
 * would grow past `LONGEST`; each list item gets a `linesOf` of its own. Looks are handed down:
 * `looksOf` adds those of an element to the ones around it, and the result applies to all text
 * inside.
 */
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import type { Content, Decoration, Style } from 'pdfmake/interfaces.js';
import { LONGEST, paragraphs, QUIET } from './pdf-looks.ts';
import { CELLS, parse } from './words.ts';

interface Looks extends Style {
  readonly link?: string;
}

/**
 * A map, unlike an object, finds nothing for a tag named like an inherited property, such as
 * "constructor".
 */
const looks = (of: Readonly<Record<string, Looks>>) => new Map(Object.entries(of));

const WORDS = looks({
  b: { bold: true },
  strong: { bold: true },
  i: { italics: true },
  em: { italics: true },
  u: { decoration: 'underline' },
  s: { decoration: 'lineThrough' },
});

/** Elements that start a new line. */
const BLOCKS = looks({
  p: {},
  div: {},
  li: {},
  tr: {},
  blockquote: { color: QUIET, italics: true },
  h1: { fontSize: 16, bold: true },
  h2: { fontSize: 14, bold: true },
  h3: { fontSize: 12, bold: true },
  h4: { bold: true },
  h5: { bold: true },
  h6: { bold: true },
});

/** The length that a line break counts for, as many short lines take time too. */
const FOR_BREAK = 20;

/** Turns formatted text into the content of a PDF, line by line. */
export const markupContent = (markup: string): Content[] => linesOf(parse(markup).childNodes, {});

function linesOf(nodes: readonly Tree.ChildNode[], around: Looks): Content[] {
  const lines: Content[] = [];
  let line: Content[] = [];
  let length = 0;
  const endLine = () => {
    if (line.length) lines.push({ text: line });
    // The line needs a new array, as the one just added to `lines` is still in use there.
    [line, length] = [[], 0];
  };
  const read = (node: Tree.ChildNode, outer: Looks): void => {
    if ('value' in node) {
      for (const text of paragraphs(node.value.replace(/[ \t\r\n]+/g, ' '))) {
        // With 1500 characters in the line, another 600 would make 2100, so they start the next
        // one.
        if (length + text.length > LONGEST) endLine();
        // Spaces between two paragraphs don't make a line.
        if (!text || (text === ' ' && !line.length)) continue;
        line.push({ text, ...outer });
        length += text.length;
      }
    }
    if (!('tagName' in node)) return;
    const { tagName, childNodes } = node;
    if (tagName === 'br') {
      // At 1990, a break makes 2010 and ends the line instead of adding to it.
      length += FOR_BREAK;
      if (length > LONGEST) endLine();
      else line.push({ text: '\n', ...outer });
      return;
    }
    const own = looksOf(node, outer);
    const isBlock = BLOCKS.has(tagName);
    if (tagName === 'ul' || tagName === 'ol') {
      // Text before the list has to be added first to stay above it.
      endLine();
      // Drops the white space between items, which would otherwise be read as items too.
      const items = childNodes.filter((item) => 'tagName' in item).map((item) => linesOf([item], own));
      lines.push(tagName === 'ul' ? { ul: items } : { ol: items });
      return;
    }
    if (isBlock) endLine();
    for (const child of childNodes) read(child, own);
    if (isBlock) endLine();
    else if (line.length && CELLS.includes(tagName)) line.push({ text: ' ' });
  };
  for (const node of nodes) read(node, around);
  endLine();
  return lines;
}

function looksOf({ tagName, attrs }: Tree.Element, outer: Looks): Looks {
  const attribute = (name: string) => attrs.find((other) => other.name === name)?.value ?? '';
  const tag = WORDS.get(tagName) ?? BLOCKS.get(tagName);
  const style = attribute('style');
  // The name must follow the start or a semicolon, or `color` would also match within
  // `background-color`.
  const value = (name: string) =>
    new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*([^;]+)`, 'i').exec(style)?.[1]?.trim() ?? '';
  const [color, background] = [colorOf(value('color')), colorOf(value('background-color'))];
  // Other units are ignored. 20px becomes 15 points, while 8px and 48px are held to the limits of
  // 7 and 30.
  const [, size] = /^([\d.]+)px$/.exec(value('font-size')) ?? [];
  const alignment = (['center', 'right', 'justify'] as const).find((way) => way === value('text-align'));
  const address = tagName === 'a' ? attribute('href') : '';
  // Later entries win, so inline styles override the tag and the tag overrides its surroundings.
  // Decorations add up instead: `u` within `s` is both underlined and struck through. A link sets
  // its underline alone.
  return {
    ...outer,
    ...tag,
    ...(tag?.decoration && {
      decoration: [...new Set([outer.decoration ?? [], tag.decoration].flat())] satisfies Decoration[],
    }),
    ...(color && { color }),
    ...(background && { background }),
    ...(alignment && { alignment }),
    // A pixel is three quarters of a point.
    ...(size && { fontSize: Math.min(Math.max(Number(size) * 0.75, 7), 30) }),
    ...(/^(?:https?|mailto):/i.test(address) && { link: address, decoration: 'underline' }),
  };
}

/** Returns "#rrggbb", including for "rgb(230, 0, 0)", which is how browsers write it. */
function colorOf(value: string): string | undefined {
  // Any other notation, such as a color name, gives undefined, which leaves the inherited color in
  // place.
  if (/^#[\da-f]{6}$/i.test(value)) return value;
  // "rgb(230, 0, 0)" becomes "#e60000"; the padding keeps each zero at two digits, and parts above
  // 255 count as 255.
  const parts = /^rgb\((\d{1,3}), *(\d{1,3}), *(\d{1,3})\)$/.exec(value)?.slice(1);
  return (
    parts && `#${parts.map((part) => Math.min(Number(part), 255).toString(16).padStart(2, '0')).join('')}`
  );
}
