const LINE_BREAK = /<br ?\/?>/gi;
/** Hebrew, Arabic and other letters written from right to left. */
const LETTER = '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc]';
const RIGHT_TO_LEFT = new RegExp(`${LETTER}(?:[^|]*${LETTER})?`, 'g');

function escapeCharacters(text: string): string {
  return text
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;');
}

/** Converts a plain text to HTML that shows exactly that text. */
export function escapeText(value: unknown): string {
  return escapeCharacters(String(value ?? '').replaceAll('&', '&amp;'));
}

/**
 * Converts a typed text to one line of HTML. Character references are kept, so that a stored
 * "Tom &amp; Jerry" shows correctly. Right-to-left names are isolated, as they could reverse an amount next
 * to them.
 */
export function plainMarkup(value: unknown): string {
  const text = String(value ?? '').replace(LINE_BREAK, ' ');
  const escaped = escapeCharacters(text.replace(/&(?!#?\w+;)/g, '&amp;'));
  return escaped.replace(RIGHT_TO_LEFT, '<bdi>$&</bdi>');
}

/** A list within a message. The lines are markup. */
export const bulletList = (lines: readonly string[]): string =>
  `<ul><li>${lines.join('</li><li>')}</li></ul>`;

/** Builds a message whose values are escaped: markup`Remove <b>${client.full_name}</b>?` */
export function markup(parts: TemplateStringsArray, ...values: readonly unknown[]): string {
  return parts.reduce((text, part, i) => text + plainMarkup(values[i - 1]) + part);
}
