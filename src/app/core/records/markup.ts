import createPurifier from 'dompurify';

const purifier = createPurifier(window);

/** Links of stored texts leave the app: without a target of their own they would replace it. */
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (!element.matches('a[href]')) return;
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/**
 * The one way from a text to shown markup. Keeps formatting, inline styles, classes, links and check boxes; drops
 * scripts, event handlers and script addresses.
 */
export function cleanMarkup(markup: string | null | undefined): string {
  return purifier.sanitize(markup ?? '', { FORBID_TAGS: ['style', 'form'] });
}

const PLAIN_TAG = /&lt;(\/?(?:b|strong|i|em|u)|br ?\/?)&gt;/gi;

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
 * A stored value as it may stand inside markup: plain formatting and character references stay, so that a stored
 * "Tom &amp; Jerry" reads right; all else reads as text.
 */
export function plainMarkup(value: unknown): string {
  return escapeSigns(String(value ?? '').replace(/&(?!#?\w+;)/g, '&amp;')).replace(PLAIN_TAG, '<$1>');
}

/** Writes a message in which the values can't add markup: markup`Remove <b>${client.full_name}</b>?` */
export function markup(parts: TemplateStringsArray, ...values: readonly unknown[]): string {
  return parts.reduce((text, part, i) => text + plainMarkup(values[i - 1]) + part);
}
