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
  if (!Reflect.has(prototype, immerable)) Object.defineProperty(prototype, immerable, { value: true });
  // Half the time of going through `Object.entries`, which tells with ten thousand clients.
  // eslint-disable-next-line no-restricted-syntax -- what the class inherits is never overwritten either
  for (const name in fields) if (!(name in prototype)) record[name] = fields[name];

  const normalise = (names: readonly string[] = [], read: (value: unknown) => unknown) => {
    for (const name of names) record[name] = read(fields[name]);
  };
  normalise(rules.flags, toBoolean);
  normalise(rules.wholes, readWhole);
  normalise(rules.decimals, readDecimal);
  normalise(rules.photos, (path) => toPhotoUrl(path as string | null | undefined));
  normalise(rules.jsonLists, readList);
}

function readList(value: unknown): readonly unknown[] {
  if (typeof value !== 'string') return Array.isArray(value) ? value : [];
  try {
    return readList(JSON.parse(value));
  } catch {
    return [];
  }
}
