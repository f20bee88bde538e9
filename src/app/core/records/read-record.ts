import { toBoolean, toPhotoUrl } from './base-model-helpers';
import { immerable } from './immerable';
import { readDecimal, readWhole } from './numbers';

type Names<T> = readonly (keyof T & string)[];

/** The fields to convert. They are always set: a missing field becomes false, 0, "" or an empty list. */
export interface RecordRules<T> {
  readonly flags?: Names<T>;
  readonly wholes?: Names<T>;
  readonly decimals?: Names<T>;
  readonly photos?: Names<T>;
  /** Lists that the service may send as JSON text. */
  readonly jsonLists?: Names<T>;
}

/**
 * Fills a new record from the service's data, a stored copy or another record. It copies all fields except
 * those that the class computes, and converts those named in the rules. Call it in the constructor of the
 * class that declares the fields.
 */
export function readRecord<T extends object>(
  target: T,
  data: object | null | undefined,
  rules: RecordRules<NoInfer<T>> = {},
): void {
  const fields = (data ?? {}) as Record<string, unknown>;
  const record = target as Record<string, unknown>;
  const prototype: object = Object.getPrototypeOf(target);
  makeDraftable(prototype);
  // Twice as fast as `Object.entries`, which matters with ten thousand clients.
  // eslint-disable-next-line no-restricted-syntax -- inherited properties are skipped too
  for (const name in fields) if (!(name in prototype)) record[name] = fields[name];

  normalise(record, fields, rules);
}

/**
 * Like `readRecord`, but turns the rows themselves into records, as copying ten thousand rows takes a phone
 * half a second. Use it only for rows that no other code uses.
 */
export function becomeRecords<T extends object>(
  type: { readonly prototype: T },
  rows: readonly unknown[],
  rules: RecordRules<NoInfer<T>>,
): readonly T[] {
  const { prototype } = type;
  makeDraftable(prototype);
  const inherited = inheritedNames(prototype);
  return rows.filter(isRow).map((row) => {
    if (Object.getPrototypeOf(row) === prototype) return row as T;
    for (const name of inherited) if (Object.hasOwn(row, name)) Reflect.deleteProperty(row, name);
    Object.setPrototypeOf(row, prototype);
    const fields = row as Record<string, unknown>;
    normalise(fields, fields, rules);
    return row as T;
  });
}

const isRow = (row: unknown): row is object => typeof row === 'object' && row !== null;

function makeDraftable(prototype: object): void {
  if (!Reflect.has(prototype, immerable)) Object.defineProperty(prototype, immerable, { value: true });
}

function inheritedNames(prototype: object | null): readonly string[] {
  if (!prototype) return [];
  return [...Object.getOwnPropertyNames(prototype), ...inheritedNames(Object.getPrototypeOf(prototype))];
}

function normalise<T>(
  record: Record<string, unknown>,
  fields: Readonly<Record<string, unknown>>,
  rules: RecordRules<T>,
): void {
  const read = (names: readonly string[] = [], reader: (value: unknown) => unknown) => {
    for (const name of names) record[name] = reader(fields[name]);
  };
  read(rules.flags, toBoolean);
  read(rules.wholes, readWhole);
  read(rules.decimals, readDecimal);
  read(rules.photos, (path) => toPhotoUrl(path as string | null | undefined));
  read(rules.jsonLists, readList);
}

function readList(value: unknown): readonly unknown[] {
  if (typeof value !== 'string') return Array.isArray(value) ? value : [];
  try {
    return readList(JSON.parse(value));
  } catch {
    return [];
  }
}
