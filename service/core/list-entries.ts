import type { Context } from './context.ts';
import { refuse } from './refusal.ts';
import type { Collection } from './store.ts';
import { text } from './values.ts';
import type { Fields } from './values.ts';

/**
 * A list entry that records refer to, such as a category. Records keep an entry that was removed, but new ones can't
 * use it.
 */
export interface ListEntry {
  readonly name: string;
  readonly is_removed?: 0 | 1;
}

/** The id of the requested entry, or "" if there is none or it was removed. */
export function requestedEntry(entries: Collection<ListEntry>, requested: unknown): string {
  const entry = entries.find(text(requested));
  return entry && !entry.is_removed ? entry.id : '';
}

/**
 * Like `requestedEntry`, but refuses a removed entry, such as a location to which clients would be sent. `own` is the
 * current entry of the record, which it can keep.
 */
export function requireEntry(
  entries: Collection<ListEntry>,
  noun: string,
  requested: unknown,
  own = '',
): string {
  const id = text(requested);
  if (id === own) return own;
  const found = requestedEntry(entries, id);
  if (id && !found) throw refuse(`This ${noun} no longer exists. Please choose another one.`);
  return found;
}

/** Deletes an entry, or marks it as removed if any record refers to it in one of the `fields`. */
export function removeEntry<T extends ListEntry>(
  { service: { store }, business }: Context,
  entries: Collection<T>,
  id: string,
  fields: readonly string[],
): void {
  if (fields.some((field) => store.isReferenced(business.id, field, id)))
    entries.change(id, { is_removed: 1 } as Partial<T>);
  else entries.remove(id);
}

/** Restores a removed entry if the request adds one of the same name. Returns its id, or undefined if there is none. */
export function restoreEntry<T extends ListEntry>(
  request: Fields,
  entries: Collection<T>,
  isSame: (entry: T) => boolean = () => true,
): string | undefined {
  if (request['id']) return undefined;
  const name = text(request['name']);
  const [back] = entries.where((entry) => entry.is_removed === 1 && entry.name === name && isSame(entry));
  return back && entries.change(back.id, { is_removed: 0 } as Partial<T>).id;
}
