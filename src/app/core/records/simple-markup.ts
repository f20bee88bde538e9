import { embeddedPixels, isTooLarge } from './pictures.ts';

/** The elements and attributes that the app's editors write, and those that come with texts from other programs. */
const BLOCK = /^(?:blockquote|center|div|h[1-6r]|[ou]l|p|pre|table)$/;
const PART = /^(?:li|t(?:body|d|foot|h|head|r))$/;
const INLINE =
  /^(?:a|b|bdi|br|code|del|em|font|i|img|input|ins|label|mark|s|small|span|strike|strong|su[bp]|time|u|wbr)$/;
const ATTRIBUTES =
  /^(?:v?align|alt|bgcolor|border|cell(?:padd|spac)ing|checked|class|color|(?:col|row)span|dir|disabled|face|for|href|id|name|rel|size|start|style|title|type|width)$/;
const WITHOUT_END = /^(?:[bh]r|img|input|wbr)$/;

const MOST_LETTERS = 100_000;
const MOST_ELEMENTS = 10_000;
/** Further tags are left out. */
const MOST_NESTED = 50;
const LONGEST_ATTRIBUTE = 5000;

/**
 * Whatever isn't closed extends to the end, so that every character is read only once. Safari gives up on patterns that
 * repeat a group without a limit.
 */
const TAG =
  /<!--.*?(?:-->|$)|<(audio|iframe|noscript|object|script|style|svg|template|title|video)\b.*?(?:<\/\1\s*>|$)|<(\/?)([a-z][^\s/>]*)((?:[^>=]+|=\s*(?:"[^"]*"|'[^']*')?){0,500})>?|<[!?/][^>]*>?/gis;
const ATTRIBUTE = /([^\s"'/=]+)\s*(?:=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']\S*)))?/g;
/** A web address, a file of the service, or an embedded picture. */
const SOURCE = /^\s*(?:https?:|data:image\/\w+;base64,[\w+/=\s]*$|[^:&]*(?:[/?#]|$))/i;

export const LONG_WORDS = 'Please use shorter words, with fewer accents.';

/** Browsers take minutes for thousands of accents on one letter, or of Thai letters without a space. */
const breakLongWords = (words: string): string =>
  words
    .replace(/(\p{M}{50})\p{M}+/gu, '$1')
    .replace(/[\p{L}\p{M}]{1,1000}/gu, (word) => (word.length < 1000 ? word : `${word} `));

/**
 * Rebuilds a text from the elements and attributes above, all of them closed, so that reading and showing it takes time
 * in proportion to its length. Keeps only the words of a text that is too long. `error` says what to change.
 */
export function simplifyMarkup(text: string): { readonly markup: string; readonly error?: string } {
  const open: string[] = [];
  const words: string[] = [];
  let [markup, letters, elements, pixels, end] = ['', 0, 0, 0, 0];
  let error: string | undefined;

  const addWords = (piece: string) => {
    const quick = breakLongWords(piece);
    if (quick !== piece) error = LONG_WORDS;
    letters += piece.length;
    words.push(quick.replaceAll('<', '&lt;'));
    markup += words.at(-1);
  };

  const close = (name: string) => {
    // Nothing within a list or table closes what is around it.
    const place = open.findLastIndex((other) => other === name || /^(?:[uo]l|table)$/.test(other));
    if (open[place] === name) while (open.length > place) markup += `</${open.pop()}>`;
  };

  const addPicture = (source: string) => {
    const size = SOURCE.test(source) ? embeddedPixels(source) : Infinity;
    const isShown = !isTooLarge(pixels + size);
    if (isShown) pixels += size;
    else if (size < Infinity) error = 'The pictures in this text are too large. Please use smaller ones.';
    else if (/^\s*data:/i.test(source))
      error = "A picture in this text can't be shown. Please use a PNG, JPEG, GIF or WebP file.";
    return isShown;
  };

  const addElement = (name: string, tag: string) => {
    const attributes = new Map<string, string>();
    let cells = 1;
    for (const [, written = '', ...values] of tag.matchAll(ATTRIBUTE)) {
      const [key, value = ''] = [written.toLowerCase(), values.find((other) => other !== undefined)];
      const isAllowed =
        key === 'src' ? addPicture(value) : ATTRIBUTES.test(key) && value.length <= LONGEST_ATTRIBUTE;
      if (attributes.has(key) || !isAllowed) continue;
      attributes.set(key, ` ${key}="${value.replaceAll('"', '&quot;')}"`);
      // A table cell counts for all those that it covers. "0" means all that follow.
      if (key.endsWith('span')) cells *= Math.abs(parseInt(value)) || 1000;
    }
    elements += cells;
    markup += `<${name}${[...attributes.values()].join('')}>`;
    if (!WITHOUT_END.test(name)) open.push(name);
  };

  for (const { index, 0: tag, 2: slash, 3: written = '', 4: attributes = '' } of text.matchAll(TAG)) {
    addWords(text.slice(end, index));
    end = index + tag.length;
    const name = written.toLowerCase();
    if (slash || PART.test(name)) close(name);
    else if (BLOCK.test(name)) close('p');
    else if (!INLINE.test(name)) continue;
    // Browsers would move anything else in front of the table.
    const isMisplaced = /^t(?:able|r|body|head|foot)$/.test(open.at(-1) ?? '') && !name.startsWith('t');
    if (slash || isMisplaced || open.length >= MOST_NESTED || elements > MOST_ELEMENTS) continue;
    addElement(name, attributes);
  }
  addWords(text.slice(end));
  while (open.length) markup += `</${open.pop()}>`;

  if (elements > MOST_ELEMENTS) error = 'Please use less formatting in this text.';
  else if (letters > MOST_LETTERS) error = 'This text is too long. Please split it up.';
  else return { markup, error };
  return { markup: words.join(' ').replace(/.{1000}[^&\s]{0,99}/gs, '$&<br>'), error };
}
