import { toBoolean, toPhotoUrl } from './base-model-helpers';
import { immerable } from './immerable';
import { readDecimal, readWhole } from './numbers';

type Names<T> = readonly (keyof T & string)[];

/** The fields that a record normalises. They are always set; an absent one reads as off, 0, "" or an empty list. */
export interface RecordRules<T> {
  readonly flags?: Names<T>;
  readonly wholes?: Names<T>;
  readonly decimals?: Names<T>;
  readonly photos?: Names<T>;
  /** Lists that may travel as JSON text. */
  readonly jsonLists?: Names<T>;
}

/**
 * Fills a new record from the service's record, from a stored copy or from another record: copies every field and
 * normalises the named ones. What the class works out itself is never overwritten. Call it in the constructor of the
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
  letCopy(prototype);
  // Half the time of going through `Object.entries`, which tells with ten thousand clients.
  // eslint-disable-next-line no-restricted-syntax -- what the class inherits is never overwritten either
  for (const name in fields) if (!(name in prototype)) record[name] = fields[name];

  normalise(record, fields, rules);
}

/**
 * Makes the rows themselves records, as `readRecord` does with copies: copying ten thousand of them takes a phone half a
 * second. Only for rows that nobody else holds.
 */
export function becomeRecords<T extends object>(
  type: { readonly prototype: T },
  rows: readonly unknown[],
  rules: RecordRules<NoInfer<T>>,
): readonly T[] {
  const { prototype } = type;
  letCopy(prototype);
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

function letCopy(prototype: object): void {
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
