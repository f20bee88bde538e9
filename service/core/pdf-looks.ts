import { currencySigns } from './countries.ts';

export const INK = '#2e3947';
export const QUIET = '#676b75';
export const LINE = '#d9dde3';

/** Emojis, which the fonts lack and the words don't need, and signs that only steer the text around them. */
const UNSEEN =
  /(?![©®™\n])[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}\p{Cf}\p{Cc}\uFE0E\uFE0F\u20E3]/gu;

/** Signs that the fonts lack, in others that say the same. */
const ALIKE = new Map(
  Object.entries({
    '->': '→➔➜➡⇒►▶',
    '<-': '←⬅⇐◄◀',
    '<->': '↔⇔',
    '(up)': '↑⬆',
    '(down)': '↓⬇',
    '√': '✓✔☑✅',
    '×': '✗✘✖☒❌',
    '○': '☐',
    '*': '★☆',
    '•': '◦▪▫□◆◇∙',
    '–': '‒',
  }).flatMap(([alike, signs]) => [...signs].map((sign) => [sign, alike] as const)),
);
/** Thirds, fifths and numbers in circles have a longer form. */
const OTHERS = new RegExp(`[${[...ALIKE.keys()].join('')}]|[⅓-⅚⅐-⅒①-⑳]`, 'gu');

/** Currencies whose sign the fonts lack are named by their code: "THB 500.00". */
const CODES = new Map(
  Object.entries(currencySigns())
    .filter(([, sign]) => /[؋֏৳₡₾₵⃀៛₸₭₮₲฿₴]/u.test(sign))
    .map(([code, sign]) => [sign, `${code}\u00a0`]),
);
const SIGNS = new RegExp([...CODES.keys()].join('|'), 'gu');

/** A text as it can be printed. */
export const printed = (text: string) =>
  text
    .normalize('NFC')
    .replace(/\r\n?/g, '\n')
    .replaceAll('\u202f', '\u00a0')
    .replace(/[^\S\n\u00a0]/g, ' ')
    .replace(SIGNS, (sign) => CODES.get(sign) ?? sign)
    .replace(OTHERS, (sign) => ALIKE.get(sign) ?? sign.normalize('NFKC'))
    .replace(UNSEEN, '');

/** Laying out a paragraph takes the square of its length: what is longer becomes several. */
export const LONGEST = 2000;
const PIECES = new RegExp(`.{1,${LONGEST}}(?: |$)|.{1,${LONGEST}}`, 'gu');

/** A text of any length as paragraphs, which end where its lines do. */
export const paragraphs = (text: string): string[] =>
  printed(text)
    .split('\n')
    .flatMap((line) => line.match(PIECES) ?? ['']);
