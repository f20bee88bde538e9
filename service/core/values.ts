/** What a request carries, before anyone has looked at it. */
export type Fields = Readonly<Record<string, unknown>>;

/** Flags arrive as 1, true, "1", "true" and "on"; they go out as 1 and 0. */
export function flag(value: unknown): 0 | 1 {
  return value === true || value === 1 || ['1', 'true', 'on'].includes(String(value)) ? 1 : 0;
}

export function text(value: unknown): string {
  return typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';
}

/** Those of the named fields that the request carries. */
export function textsOf<K extends string>(request: Fields, names: readonly K[]): Partial<Record<K, string>> {
  return Object.fromEntries(
    names.filter((name) => name in request).map((name) => [name, text(request[name])]),
  ) as Partial<Record<K, string>>;
}

/** An id as text; null, "", 0 and "0" all say that there is none. */
export function idOf(value: unknown): string | null {
  const id = text(value);
  return id === '' || id === '0' ? null : id;
}

export function idsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter((id) => id !== '') : [];
}

export function numberOf(value: unknown, otherwise = 0): number {
  const number = typeof value === 'number' ? value : Number.parseFloat(text(value).replaceAll(',', ''));
  return Number.isFinite(number) ? number : otherwise;
}

export function fieldsOf(value: unknown): Fields {
  return value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {};
}

export function omit<T extends object, K extends keyof T>(record: T, ...names: readonly K[]): Omit<T, K> {
  const rest = { ...record };
  for (const name of names) delete rest[name];
  return rest;
}

export function groupBy<T>(rows: readonly T[], keyOf: (row: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const row of rows) {
    const group = groups.get(keyOf(row));
    if (group) group.push(row);
    else groups.set(keyOf(row), [row]);
  }
  return groups;
}

export const PAGE_SIZE = 20;

/** The rows that `page` (from 1), or `offset` and `limit`, ask for. */
export function pageOf<T>(rows: readonly T[], request: Fields): T[] {
  const limit = numberOf(request['limit']) || PAGE_SIZE;
  const start =
    'offset' in request
      ? numberOf(request['offset'])
      : (Math.max(1, numberOf(request['page'], 1)) - 1) * limit;
  return rows.slice(start, start + limit);
}
