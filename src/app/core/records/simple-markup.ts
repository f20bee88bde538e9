import { embeddedPixels, isTooLarge } from './pictures.ts';
import { LONE_AMPERSAND, LONE_LESS_THAN } from './texts.ts';

const listed = (names: string) => new Set(names.split(' '));

/** The elements and attributes that the app's editors write, and those that come with texts from other programs. */
const BLOCKS = listed(
  'address article aside blockquote center details dir div dl fieldset figcaption figure footer h1 h2 h3 h4 h5 h6 header' +
    ' hr legend main menu nav ol p pre section summary table ul',
);
const TABLE_PARTS = listed('caption col tbody td tfoot th thead tr');
const LIST_PARTS = listed('dd dt li');
const INLINE = listed(
  'a abbr area b bdi bdo big br cite code del dfn em font i img input ins kbd label map mark nobr q rp rt ruby s samp' +
    ' small source span strike strong sub sup time tt u var video wbr',
);
const ATTRIBUTES = listed(
  'align alt bgcolor border cellpadding cellspacing checked class clear color colspan controls coords data-checked' +
    ' data-list dir disabled face for hidden href id lang loop muted name noshade nowrap open playsinline rel reversed' +
    ' rowspan shape size span start style title type usemap valign value width',
);
const PICTURES = listed('background poster src');
const WITHOUT_END = listed('area br col hr img input source wbr');
/** Tags inside these elements don't close any element outside them. */
const ENCLOSING = listed('dir dl menu ol table ul');

const MAX_LETTERS = 100_000;
const MAX_ELEMENTS = 10_000;
/** Elements and attributes that are slow to draw. Each counts as this many elements. */
const COSTS = new Map([
  ['details', 10],
  ['img', 10],
  ['input', 10],
  ['q', 10],
  ['value', 10],
  ['video', 500],
]);
/** Longer lines are broken, as browsers compare each element of a line with the others. */
const MAX_IN_LINE = 500;
/** Further tags are left out. Each underlined element within another one draws one more line. */
const MAX_NESTED = 50;
const MAX_NESTED_INLINE = 15;
const LONGEST_ATTRIBUTE = 5000;

/**
 * Whatever isn't closed extends to the end, so that every character is read only once. Safari gives up on patterns that
 * repeat a group without a limit.
 */
const TAG =
  /<!--.*?(?:-->|$)|<(audio|iframe|noscript|script|style|svg|template|title)\b.*?(?:<\/\1\s*>|$)|<(\/?)([a-z][^\s/>]*)((?:[^>=]+|=\s*(?:"[^"]*"|'[^']*')?){0,500})>?|<[!?/][^>]*>?/gis;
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
export function simplifyMarkup(input: string): { readonly markup: string; readonly error?: string } {
  const text = input.replace(LONE_LESS_THAN, '&lt;');
  const words: string[] = [];
  let markup = '';
  /** The names of the elements that aren't closed yet. */
  const open: string[] = [];
  let letters = 0;
  let elements = 0;
  let pixels = 0;
  let inLine = 0;
  let error: string | undefined;

  const addWords = (piece: string) => {
    const broken = breakLongWords(piece);
    if (broken !== piece) error = LONG_WORDS;
    letters += piece.length;
    const escaped = broken.replace(LONE_AMPERSAND, '&amp;').replaceAll('<', '&lt;');
    words.push(escaped);
    markup += escaped;
  };

  const close = (name: string) => {
    const index = open.findLastIndex((other) => other === name || ENCLOSING.has(other));
    if (open[index] === name) while (open.length > index) markup += `</${open.pop()}>`;
  };

  /** Returns whether the picture can be shown. */
  const addPicture = (source: string): boolean => {
    const size = SOURCE.test(source) ? embeddedPixels(source) : Infinity;
    if (!isTooLarge(pixels + size)) {
      pixels += size;
      return true;
    }
    if (size < Infinity) error = 'The pictures in this text are too large. Please use smaller ones.';
    else if (/^\s*data:/i.test(source))
      error = "A picture in this text can't be shown. Please use a PNG, JPEG, GIF or WebP file.";
    return false;
  };

  const addElement = (name: string, tag: string) => {
    const attributes = new Map<string, string>();
    let cost = COSTS.get(name) ?? 1;
    for (const [, written = '', ...values] of tag.matchAll(ATTRIBUTE)) {
      const [key, value = ''] = [written.toLowerCase(), values.find((other) => other !== undefined)];
      const isAllowed = PICTURES.has(key)
        ? addPicture(value)
        : ATTRIBUTES.has(key) && value.length <= LONGEST_ATTRIBUTE;
      if (attributes.has(key) || !isAllowed) continue;
      attributes.set(key, ` ${key}="${value.replaceAll('"', '&quot;')}"`);
      cost += COSTS.get(key) ?? 0;
      // A table cell counts for all those that it covers. "0" means all that follow.
      if (key.endsWith('span')) cost *= Math.abs(parseInt(value)) || 1000;
    }
    elements += cost;
    markup += `<${name}${[...attributes.values()].join('')}>`;
    if (!WITHOUT_END.has(name)) open.push(name);
  };

  const addStartTag = (name: string, attributes: string) => {
    const isInline = INLINE.has(name);
    // In browsers, the next row or list item ends the previous one, and a block ends a paragraph.
    if (LIST_PARTS.has(name) || TABLE_PARTS.has(name)) close(name);
    else if (BLOCKS.has(name)) close('p');
    else if (!isInline) return;
    // Browsers would move anything else in front of the table.
    const isMisplaced = /^t(?:able|r|body|head|foot)$/.test(open.at(-1) ?? '') && !TABLE_PARTS.has(name);
    const depth = open.filter((other) => INLINE.has(other) === isInline).length;
    if (isMisplaced || depth >= (isInline ? MAX_NESTED_INLINE : MAX_NESTED)) return;
    inLine = isInline && name !== 'br' ? inLine + 1 : 0;
    if (inLine > MAX_IN_LINE) {
      markup += '<br>';
      inLine = 0;
    }
    addElement(name, attributes);
  };

  let end = 0;
  for (const { index, 0: tag, 2: slash, 3: name = '', 4: attributes = '' } of text.matchAll(TAG)) {
    addWords(text.slice(end, index));
    end = index + tag.length;
    if (elements > MAX_ELEMENTS) continue;
    if (slash) close(name.toLowerCase());
    else addStartTag(name.toLowerCase(), attributes);
  }
  addWords(text.slice(end));
  while (open.length) markup += `</${open.pop()}>`;

  if (elements > MAX_ELEMENTS) error = 'Please use less formatting in this text.';
  else if (letters > MAX_LETTERS) error = 'This text is too long. Please split it up.';
  else return { markup, error };
  return { markup: words.join(' ').replace(/.{1000}[^&\s]{0,99}/gs, '$&<br>'), error };
}
