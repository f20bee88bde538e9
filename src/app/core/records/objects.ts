type Fields = Readonly<Record<string, unknown>>;

/** Also true for lists and null. */
export function isObject(value: unknown): boolean {
  return typeof value === 'object';
}

export function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}

/** Ignores upper and lower case. Equal names keep their order. */
export function sortByName<T>(
  entries: readonly T[],
  nameOf: (entry: T) => string | null | undefined,
): readonly T[] {
  const key = (entry: T) => (nameOf(entry) ?? '').toLowerCase();
  return entries.toSorted((a, b) => compare(key(a), key(b)));
}

/** Sorts entries by key in descending order, e.g. groups of days with the newest first. */
export function descOrder(a: { readonly key: string }, b: { readonly key: string }): number {
  return compare(b.key, a.key);
}

/**
 * Returns the fields of the current record that differ from the base. For nested records, only their changed
 * fields.
 */
export function getChanges(current: unknown, base: unknown): Record<string, unknown> {
  const [now, before] = [toData(current), toData(base)];
  return isRecord(now) && isRecord(before) ? differences(now, before) : {};
}

function differences(current: Fields, base: Fields): Record<string, unknown> {
  const changes: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(current)) {
    const before = base[key];
    if (isIdentical(value, before)) continue;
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

/** Whether two values are exactly the same, apart from the order of their fields. */
function isIdentical(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isRecord(a) || !isRecord(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && isIdentical(a[key], b[key]))
  );
}

/**
 * Whether two values mean the same in different formats: a form has 65.5 where the service sent "65.50". Two
 * texts are compared as texts, because phone numbers are texts too.
 */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (isFields(a) && isFields(b)) {
    if (Array.isArray(a) !== Array.isArray(b)) return false;
    if (Array.isArray(a) && a.length !== (b as unknown as unknown[]).length) return false;
    return Object.keys({ ...a, ...b }).every((name) => isEqual(a[name], b[name]));
  }
  const read = isNumeric(a) || isNumeric(b) ? toNumber : toText;
  return read(a) === read(b);
}

const isFields = (value: unknown): value is Fields => isRecord(value) && !(value instanceof Date);

const isNumeric = (value: unknown) => typeof value === 'number' || typeof value === 'boolean';

const toText = (value: unknown): unknown =>
  value instanceof Date ? value.toISOString() : typeof value === 'string' ? value.trim() : (value ?? '');

/** An empty value stays "", as it doesn't equal 0. */
function toNumber(value: unknown): unknown {
  const text = toText(value);
  return isNumeric(text) || /^-?(0|[1-9]\d*)(\.\d+)?$/.test(String(text)) ? Number(text) : text;
}
