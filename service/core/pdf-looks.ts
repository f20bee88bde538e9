import { currencySigns } from './countries.ts';

export const INK = '#2e3947';
export const QUIET = '#676b75';
export const LINE = '#d9dde3';

/** Emojis, which the fonts lack, and invisible characters that control the text around them. */
const UNPRINTABLE =
  /(?![©®™\n])[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}\p{Cf}\p{Cc}\uFE0E\uFE0F\u20E3]/gu;

/** Replacements for characters that the fonts lack. */
const REPLACEMENTS = new Map(
  Object.entries({
    '->': '→➔➜➡⇒►▶➤',
    '<-': '←⬅⇐◄◀',
    '<->': '↔⇔',
    '(up)': '↑⬆',
    '(down)': '↓⬇',
    '√': '✓✔☑✅',
    '×': '✗✘✖☒❌',
    '○': '☐',
    '*': '★☆',
    '•': '◦▪▫□◆◇∙‣',
    '–': '‒⁃',
  }).flatMap(([alike, signs]) => [...signs].map((sign) => [sign, alike] as const)),
);
/** Includes thirds, fifths, circled numbers and degrees, which `normalize` writes out. */
const REPLACEABLE = new RegExp(`[${[...REPLACEMENTS.keys()].join('')}]|[⅓-⅚⅐-⅒①-⑳℃℉]`, 'gu');

/** Currencies whose sign the fonts lack are shown by their code: "THB 500.00". */
const CODES = new Map(
  Object.entries(currencySigns())
    .filter(([, sign]) => /[؋֏৳₡₾₵⃀៛₸₭₮₲฿₴]/u.test(sign))
    .map(([code, sign]) => [sign, `${code}\u00a0`]),
);
const SIGNS = new RegExp([...CODES.keys()].join('|'), 'gu');

/** Replaces or removes characters that the fonts lack. */
export const toPrintable = (text: string) =>
  text
    .normalize('NFC')
    .replace(/\r\n?/g, '\n')
    .replaceAll('\u202f', '\u00a0')
    .replace(/[^\S\n\u00a0]/g, ' ')
    .replace(SIGNS, (sign) => CODES.get(sign) ?? sign)
    // Otherwise, "1⅓ cups" would read as eleven thirds.
    .replace(/(?<=\d)(?=[⅓-⅚⅐-⅒])/gu, ' ')
    .replace(REPLACEABLE, (sign) => REPLACEMENTS.get(sign) ?? sign.normalize('NFKC'))
    .replace(UNPRINTABLE, '');

/** The time to lay out a paragraph grows with the square of its length, so longer ones are split. */
export const LONGEST = 2000;
const PIECES = new RegExp(`.{1,${LONGEST}}(?: |$)|.{1,${LONGEST}}`, 'gu');

/** Splits a text into paragraphs, at its line breaks and where it is too long. */
export const paragraphs = (text: string): string[] =>
  toPrintable(text)
    .split('\n')
    .flatMap((line) => line.match(PIECES) ?? ['']);
