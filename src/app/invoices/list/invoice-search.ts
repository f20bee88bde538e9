/** The number that is searched: typed alone, or with its letters as the list shows it. Of other texts there is none. */
export function numberIn(text: string): string | undefined {
  if (!text.trim()) return undefined;
  return Number.isFinite(Number(text)) ? text : /^\D+(\d+)$/.exec(text.trim())?.[1];
}
