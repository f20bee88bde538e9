const LINE_BREAK = /<br ?\/?>/gi;
/** Hebrew, Arabic and what is written like them, from its first letter to its last one. */
const LETTER = '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc]';
const RIGHT_TO_LEFT = new RegExp(`${LETTER}(?:[^|]*${LETTER})?`, 'g');

/** Elements of a written text. A book has fewer, and with more a phone would be busy for seconds. */
export const MOST_ELEMENTS = 50_000;
/** Attributes of one element. Browsers take a minute to clean one with 100,000. */
export const MOST_ATTRIBUTES = 100;
/** Elements within each other. */
export const MOST_NESTED = 500;

function escapeSigns(text: string): string {
  return text
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;');
}

/** A plain text as markup that reads exactly like it. */
export function escapeText(value: unknown): string {
  return escapeSigns(String(value ?? '').replaceAll('&', '&amp;'));
}

/**
 * What somebody typed, as markup of a single line that reads as it was typed. Character references stay, so that a stored
 * "Tom &amp; Jerry" reads right, and a name that runs from right to left doesn't turn round the amount beside it.
 */
export function plainMarkup(value: unknown): string {
  const text = String(value ?? '').replace(LINE_BREAK, ' ');
  const escaped = escapeSigns(text.replace(/&(?!#?\w+;)/g, '&amp;'));
  return escaped.replace(RIGHT_TO_LEFT, '<bdi>$&</bdi>');
}

/** Writes a message in which the values can't add markup: markup`Remove <b>${client.full_name}</b>?` */
export function markup(parts: TemplateStringsArray, ...values: readonly unknown[]): string {
  return parts.reduce((text, part, i) => text + plainMarkup(values[i - 1]) + part);
}
