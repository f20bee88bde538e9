/** The invoice number in a search text, with or without its prefix. Undefined if there is none. */
export function numberIn(text: string): string | undefined {
  if (!text.trim()) return undefined;
  return Number.isFinite(Number(text)) ? text : /\D(\d+)$/.exec(text.trim())?.[1];
}
