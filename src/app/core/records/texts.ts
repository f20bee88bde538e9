export function isEmpty(value: unknown): boolean {
  return value === undefined || value === null || (typeof value === 'string' && !value.trim());
}

/** The service and the device's storage have several formats for "no value". */
export function isNull(value: unknown): boolean {
  return value === undefined || value === null || ['', 'undefined', 'null', 'NULL'].includes(value as string);
}

/** "1 client", "3 clients" or "0 clients". */
export const counted = (count: number, one: string): string => `${count} ${one}${count === 1 ? '' : 's'}`;

/** "Ana", "Ana and Tom", "Ana, Tom and Mia". */
export const enumerated = (names: readonly string[]): string => new Intl.ListFormat('en-GB').format(names);

/** Shortens a long list to its first lines and "and 3 more". */
export const firstOf = (lines: readonly string[], most = 5): readonly string[] =>
  lines.length > most ? [...lines.slice(0, most), `and ${lines.length - most} more`] : lines;

/** A duration such as "1 minute" or "3 Weeks". For 0, the unit stays singular: "0 minute". */
export const lengthText = (count: number, unit: string): string => `${count} ${unit}${count > 1 ? 's' : ''}`;

export function isEmail(text: string | null | undefined): boolean {
  return /^[a-z\d+._-]+@[a-z\d.-]+\.[a-z]{2,}$/i.test(text ?? '');
}

const PUBLIC_IP =
  String.raw`(?!10\.|127\.|169\.254\.|192\.168\.|172\.(?:1[6-9]|2\d|3[01])\.)` +
  String.raw`(?:[1-9]\d?|1\d\d|2[01]\d|22[0-3])(?:\.(?:1?\d{1,2}|2[0-4]\d|25[0-5])){2}\.(?:[1-9]\d?|1\d\d|2[0-4]\d|25[0-4])`;
const LETTER = String.raw`a-z\u00a1-\uffff`;
const DOMAIN = String.raw`(?:[${LETTER}\d](?:[${LETTER}\d-]*[${LETTER}\d])?\.)+[${LETTER}]{2,}`;
const URL_PATTERN = new RegExp(
  String.raw`^(?:(?:https?|ftp)://)?(?:${PUBLIC_IP}|${DOMAIN})(?::\d{2,5})?(?:/\S*)?$`,
);

/** Whether the whole text is a public web address, with or without "https://". */
export function isUrlValid(text: string | null | undefined): boolean {
  return URL_PATTERN.test(text ?? '');
}

/** Character references that end a URL in HTML: quotes, angle brackets and spaces. */
const END = String.raw`&(?:quot|lt|gt|nbsp|#\d+);`;
const ADDRESS = String.raw`\b(?:https?|ftp)://(?:(?!${END})[-a-z\d+&@#/%?=~_|!:,.;])*(?!${END})[-a-z\d+&@#/%=~_|]`;
const BARE_ADDRESS = String.raw`(?<!/)www\.(?:(?!${END})[^\s<])*(?!${END})[a-z\d]/?`;
/** Matches an "&" that must be escaped. Otherwise "&copy" in "?a=1&copy=2" would become a symbol. */
export const LONE_AMPERSAND = /&(?!#?\w+;)/g;
/** Matches tags too, so that URLs inside them are left unchanged. */
const TAGS_AND_LINKS = new RegExp(String.raw`<[a-z/!][^<>]*>|${ADDRESS}|${BARE_ADDRESS}`, 'gi');

function toLink(address: string): string {
  return `<a class="inappbrowser-external-link">${address.replace(LONE_AMPERSAND, '&amp;')}</a>`;
}

/** Turns URLs in a text into links. They have no `href`: the page opens their text outside the app. */
export function linkify(text: string | null | undefined): string {
  return (text ?? '').replace(TAGS_AND_LINKS, (part) => (part.startsWith('<') ? part : toLink(part)));
}

/**
 * Matches a "<" that doesn't start a tag, as in "heart rate <max" or "<ana@example.com>". In HTML, the rest of the text would
 * be lost.
 */
export const LONE_LESS_THAN = /<(?=[a-z][^<>]*(?:<|$)|[^\s<>]*[@.])(?![^<>]*=["'])/gi;

/** Converts a note of the business to HTML, with its formatting, line breaks and links. */
export function toNoteMarkup(text: string | null | undefined): string {
  return linkify(text?.replace(LONE_LESS_THAN, '&lt;')).replace(/(?:<br *\/?>)?(?:\r\n?|\n)/gi, '<br />');
}

/** Returns the first full URL in a text or its HTML, or null. */
export function getLink(text: string | null | undefined): string | null {
  return new RegExp(ADDRESS, 'i').exec(decodeReferences(text ?? ''))?.[0] ?? null;
}

const REFERENCES = new Map<string, string>(
  Object.entries({
    amp: '&',
    lt: '<',
    gt: '>',
    quot: '"',
    apos: "'",
    nbsp: ' ',
  }),
);

function decodeReferences(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:#(\d{1,6})|(\w+));/g, (reference, code: string | undefined, name: string) =>
    code ? String.fromCodePoint(Number(code)) : (REFERENCES.get(name) ?? reference),
  );
}

/**
 * Characters with a special meaning in regular expressions are moved to this unused Unicode range, where they
 * only match themselves.
 */
const LITERAL_CHARACTERS = 0xe000;

/** Special letters that have no accent to remove, each with the letters that people type instead. */
const TYPED_LETTERS = new Map(
  'đd ðd ħh ıi łl øo ŧt æae œoe ßss þth'.split(' ').map((pair) => [pair.charAt(0), pair.slice(1)]),
);
const SPECIAL_LETTERS = new RegExp(`[${[...TYPED_LETTERS.keys()].join('')}]`, 'g');

/**
 * Prepares a text for searching: lower case, no accents, single spaces and straight apostrophes. The result
 * can also be used as a regular expression that only matches this text.
 */
export function searchFormat(text: string | null | undefined): string {
  let form = decodeReferences(text ?? '').toLowerCase();
  if (/[^\0-\x7f]/.test(form))
    form = form
      .normalize('NFD')
      .replace(/\p{M}/gu, '')
      .replace(/[‘’]/g, "'")
      .replace(SPECIAL_LETTERS, (letter) => TYPED_LETTERS.get(letter) ?? letter);
  return form
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/[\\^$.*+?()[\]{}|/-]/g, (sign) => String.fromCharCode(LITERAL_CHARACTERS + sign.charCodeAt(0)));
}

/** Returns a test for texts that contain the searched text. An empty search matches all texts. */
export function searchTest(
  searched: string | null | undefined,
): (text: string | null | undefined) => boolean {
  const pattern = searchFormat(searched);
  return (text) => searchFormat(text).includes(pattern);
}

/** Splits a formatted price at the decimal point, ignoring the point in symbols such as "Rs.". */
export function getIntDecimalPrice(text: string): { readonly integer: string; readonly decimal?: string } {
  const [, integer, decimal] = /^(|.*\d)\.(\d*)$/s.exec(text) ?? [];
  return decimal === undefined ? { integer: text } : { integer, decimal };
}
