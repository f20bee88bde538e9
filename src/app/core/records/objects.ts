type Fields = Readonly<Record<string, unknown>>;

/** Every value of object type, lists and null included. */
export function isObject(value: unknown): boolean {
  return typeof value === 'object';
}

export function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}

/** By name whatever its letters' case; equal names keep their order. */
export function sortByName<T>(
  entries: readonly T[],
  nameOf: (entry: T) => string | null | undefined,
): readonly T[] {
  const key = (entry: T) => (nameOf(entry) ?? '').toLowerCase();
  return entries.toSorted((a, b) => compare(key(a), key(b)));
}

/** Orders entries by their key, the largest first: day groups with the newest on top. */
export function descOrder(a: { readonly key: string }, b: { readonly key: string }): number {
  return compare(b.key, a.key);
}

/** What of the current record differs from the base, down to the changed fields of the records inside. */
export function getChanges(current: unknown, base: unknown): Record<string, unknown> {
  const [now, before] = [toData(current), toData(base)];
  return isRecord(now) && isRecord(before) ? differences(now, before) : {};
}

function differences(current: Fields, base: Fields): Record<string, unknown> {
  const changes: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(current)) {
    const before = base[key];
    if (isEqual(value, before)) continue;
    changes[key] = isRecord(value) && isRecord(before) ? differences(value, before) : value;
  }
  return changes;
}

function toData(value: unknown): unknown {
  try {
    return JSON.parse(JSON.stringify(value));
  } catch {
    return value;
  }
}

function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null;
}

/** Whether two values hold the same data, whatever the order of their fields. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isRecord(a) || !isRecord(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && isEqual(a[key], b[key]))
  );
}
