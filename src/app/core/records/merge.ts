import { isEqual } from './objects.ts';

type Fields = Readonly<Record<string, unknown>>;
type Groups = readonly (readonly string[])[];

export interface Merged<T> {
  /** The latest record with the user's changes. */
  readonly mine: T;
  /** The same, but with the other person's values in the fields that both have changed. */
  readonly theirs: T;
  /**
   * The latest record, but with the original values in the fields that both have changed. Use it as the new
   * original if the user continues to edit, so that saving finds these conflicts again.
   */
  readonly base: T;
  /**
   * The fields that both have changed to different values. For a field of a nested record, the path to it.
   */
  readonly conflicts: readonly (readonly string[])[];
}

/**
 * Merges the user's changes into the latest version of a record that others may have changed since it was
 * opened. It compares field by field: a list counts as one field, while a nested record is merged by its own
 * fields. Fields that only make sense together, or a nested record to treat as one field, are listed in
 * `together`. Fields missing from the latest version keep their original value.
 */
export function merge<T extends object>(opened: T, typed: T, latest: T, together: Groups = []): Merged<T> {
  const present = Object.entries(latest).filter(([, value]) => value !== undefined);
  const current = { ...opened, ...Object.fromEntries(present) };
  const merged = mergeFields(opened as Fields, typed as Fields, current as Fields, together);
  const toRecord = (fields: Fields) =>
    Object.assign(Object.create(Object.getPrototypeOf(latest) as object | null) as T, fields);
  const { mine, theirs, base, conflicts } = merged;
  return { mine: toRecord(mine), theirs: toRecord(theirs), base: toRecord(base), conflicts };
}

function mergeFields(opened: Fields, typed: Fields, latest: Fields, together: Groups = []): Merged<Fields> {
  const [mine, theirs, base]: Record<string, unknown>[] = [{}, {}, {}];
  const conflicts: (readonly string[])[] = [];
  const grouped = new Set(together.flat());
  const single = Object.keys({ ...opened, ...typed, ...latest }).filter((name) => !grouped.has(name));
  for (const names of [...together, ...single.map((name) => [name])]) {
    const [name] = names;
    const inner = [opened, typed, latest].map((record) => record[name]);
    if (!grouped.has(name) && inner.every(isFields)) {
      const [was, here, there] = inner;
      const merged = mergeFields(was, here, there);
      mine[name] = merged.mine;
      theirs[name] = merged.theirs;
      base[name] = merged.base;
      conflicts.push(...merged.conflicts.map((field) => [name, ...field]));
      continue;
    }
    const differ = (a: Fields, b: Fields) => names.some((field) => !isEqual(a[field], b[field]));
    const isChanged = differ(typed, opened);
    const isConflict = isChanged && differ(latest, opened) && differ(latest, typed);
    for (const field of names) {
      put(mine, field, isChanged ? typed : latest);
      put(theirs, field, isChanged && !isConflict ? typed : latest);
      put(base, field, isConflict ? opened : latest);
    }
    if (isConflict) conflicts.push([name]);
  }
  return { mine, theirs, base, conflicts };
}

/** Leaves the field out if it was deleted in `from`. */
function put(record: Record<string, unknown>, field: string, from: Fields): void {
  if (from[field] !== undefined) record[field] = from[field];
}

const isFields = (value: unknown): value is Fields =>
  Boolean(value) && Object.getPrototypeOf(value) === Object.prototype;
