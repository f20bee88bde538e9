const PLAIN_TAG = /&lt;(\/?(?:b|strong|i|em|u))&gt;/gi;
const LINE_BREAK = /<br ?\/?>/gi;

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
 * What somebody typed, as markup of a single line: bold, italic and underlined words and character references stay, so
 * that a stored "Tom &amp; Jerry" reads right; all else reads as text.
 */
export function plainMarkup(value: unknown): string {
  const text = String(value ?? '').replace(LINE_BREAK, ' ');
  return escapeSigns(text.replace(/&(?!#?\w+;)/g, '&amp;')).replace(PLAIN_TAG, '<$1>');
}

/** Writes a message in which the values can't add markup: markup`Remove <b>${client.full_name}</b>?` */
export function markup(parts: TemplateStringsArray, ...values: readonly unknown[]): string {
  return parts.reduce((text, part, i) => text + plainMarkup(values[i - 1]) + part);
}
