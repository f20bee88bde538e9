import { isEqual } from './objects.ts';

type Fields = Readonly<Record<string, unknown>>;
type Groups = readonly (readonly string[])[];

export interface Merged<T> {
  /** The record as it is by now, with all that was changed here. */
  readonly mine: T;
  /** The same, but what both have changed is as the others want it. */
  readonly theirs: T;
  /** The fields that both have changed, each to something else; those of a record inside after its own name. */
  readonly both: readonly (readonly string[])[];
}

/**
 * Puts what was changed here into a record that others may have changed since it was `opened`, field by field. A list is one
 * field; a record inside has fields of its own, such as answers by the names of their questions. Fields that mean something
 * only with each other stand `together`; alone there stands a record that is one field. What the latest record doesn't tell
 * of stays as it was.
 */
export function merge<T extends object>(opened: T, typed: T, latest: T, together: Groups = []): Merged<T> {
  const told = Object.entries(latest).filter(([, value]) => value !== undefined);
  const now = { ...opened, ...Object.fromEntries(told) };
  const { mine, theirs, both } = meet(opened as Fields, typed as Fields, now as Fields, together);
  const like = (fields: Fields) =>
    Object.assign(Object.create(Object.getPrototypeOf(latest) as object | null) as T, fields);
  return { mine: like(mine), theirs: like(theirs), both };
}

function meet(opened: Fields, typed: Fields, latest: Fields, together: Groups = []): Merged<Fields> {
  const [mine, theirs]: Record<string, unknown>[] = [{}, {}];
  const both: (readonly string[])[] = [];
  const grouped = new Set(together.flat());
  const single = Object.keys({ ...opened, ...typed, ...latest }).filter((name) => !grouped.has(name));
  for (const names of [...together, ...single.map((name) => [name])]) {
    const [name] = names;
    const inner = [opened, typed, latest].map((record) => record[name]);
    if (!grouped.has(name) && inner.every(isFields)) {
      const [was, here, there] = inner;
      const met = meet(was, here, there);
      mine[name] = met.mine;
      theirs[name] = met.theirs;
      both.push(...met.both.map((field) => [name, ...field]));
      continue;
    }
    const differ = (one: Fields, other: Fields) => names.some((field) => !isEqual(one[field], other[field]));
    const isChanged = differ(typed, opened);
    const isDisputed = isChanged && differ(latest, opened) && differ(latest, typed);
    for (const field of names) {
      put(mine, field, isChanged ? typed : latest);
      put(theirs, field, isChanged && !isDisputed ? typed : latest);
    }
    if (isDisputed) both.push([name]);
  }
  return { mine, theirs, both };
}

/** What was taken away on the one side isn't there any more. */
function put(record: Record<string, unknown>, field: string, from: Fields): void {
  if (from[field] !== undefined) record[field] = from[field];
}

const isFields = (value: unknown): value is Fields =>
  Boolean(value) && Object.getPrototypeOf(value) === Object.prototype;
