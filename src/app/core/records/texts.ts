export function isEmpty(value: unknown): boolean {
  return value === undefined || value === null || (typeof value === 'string' && !value.trim());
}

/** The forms in which "nothing" comes back from the service and from the phone's storage. */
export function isNull(value: unknown): boolean {
  return value === undefined || value === null || ['', 'undefined', 'null', 'NULL'].includes(value as string);
}

/** "1 client", "3 clients", "0 clients" */
export const counted = (count: number, one: string): string => `${count} ${one}${count === 1 ? '' : 's'}`;

/** Of a long list the first lines, and how many more there are. */
export const firstOf = (lines: readonly string[], most = 5): readonly string[] =>
  lines.length > most ? [...lines.slice(0, most), `and ${lines.length - most} more`] : lines;

/** How long something takes or lasts: "1 minute", "3 Weeks", but "0 minute". */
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

/** Whether the whole text is a public web address; the scheme may be left out. */
export function isUrlValid(text: string | null | undefined): boolean {
  return URL_PATTERN.test(text ?? '');
}

/** What ends an address that stands in quotes, angle brackets or before a blank, as markup writes them. */
const END = String.raw`&(?:quot|lt|gt|nbsp|#\d+);`;
const ADDRESS = String.raw`\b(?:https?|ftp)://(?:(?!${END})[-a-z\d+&@#/%?=~_|!:,.;])*(?!${END})[-a-z\d+&@#/%=~_|]`;
const BARE_ADDRESS = String.raw`(?<!/)www\.(?:(?!${END})[^\s<])*(?!${END})[a-z\d]/?`;
/** In "?a=1&copy=2" it would begin a sign. */
const LONE_AMPERSAND = /&(?!#?\w+;)/g;
/** Addresses inside a tag are part of the markup and stay as they are. */
const TAGS_AND_LINKS = new RegExp(String.raw`<[a-z/!][^<>]*>|${ADDRESS}|${BARE_ADDRESS}`, 'gi');

function toLink(address: string): string {
  return `<a class="inappbrowser-external-link">${address.replace(LONE_AMPERSAND, '&amp;')}</a>`;
}

/** Wraps the web addresses in a markup text. The links have no target: the page opens their text outside the app. */
export function linkify(text: string | null | undefined): string {
  return (text ?? '').replace(TAGS_AND_LINKS, (part) => (part.startsWith('<') ? part : toLink(part)));
}

/** What the business has noted, as markup: it keeps its looks and its line breaks, and its web addresses are links. */
export function toNoteMarkup(text: string | null | undefined): string {
  return linkify(text).replace(/(?:<br *\/?>)?(?:\r\n?|\n)/gi, '<br />');
}

/** The first full web address in a text or its markup, or null. */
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

/** Where the characters with a meaning in patterns go: to signs that nobody types and that mean only themselves. */
const LITERAL_SIGNS = 0xe000;

/** Letters that are none with an accent, each before what people type for it. */
const TYPED = new Map(
  'đd ðd ħh ıi łl øo ŧt æae œoe ßss þth'.split(' ').map((pair) => [pair.charAt(0), pair.slice(1)]),
);
const UNTYPED = new RegExp(`[${[...TYPED.keys()].join('')}]`, 'g');

/**
 * The form in which texts are searched: without case, accents, surplus blanks and the curved apostrophes that phones
 * type. It also serves as a pattern, which finds its own text and nothing else.
 */
export function searchFormat(text: string | null | undefined): string {
  let form = decodeReferences(text ?? '').toLowerCase();
  if (/[^\0-\x7f]/.test(form))
    form = form
      .normalize('NFD')
      .replace(/\p{M}/gu, '')
      .replace(/[‘’]/g, "'")
      .replace(UNTYPED, (letter) => TYPED.get(letter) ?? letter);
  return form
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/[\\^$.*+?()[\]{}|/-]/g, (sign) => String.fromCharCode(LITERAL_SIGNS + sign.charCodeAt(0)));
}

/** A test for the texts in which the searched text occurs; an empty search finds all. */
export function searchTest(
  searched: string | null | undefined,
): (text: string | null | undefined) => boolean {
  const pattern = searchFormat(searched);
  return (text) => searchFormat(text).includes(pattern);
}

/** A price text split at its decimal point. The point of a sign such as "Rs." is none. */
export function getIntDecimalPrice(text: string): { readonly integer: string; readonly decimal?: string } {
  const [, integer, decimal] = /^(|.*\d)\.(\d*)$/s.exec(text) ?? [];
  return decimal === undefined ? { integer: text } : { integer, decimal };
}
