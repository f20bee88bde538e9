import type { Context } from './context.ts';
import { refuse } from './refusal.ts';
import type { Collection } from './store.ts';
import { text } from './values.ts';
import type { Fields } from './values.ts';

/** An entry by which records are sorted. Removed, it stays with those that have it; nothing new gets it. */
export interface Kept {
  readonly name: string;
  readonly is_removed?: 0 | 1;
}

/** The one that a request names; "" for none, and for one that was removed meanwhile. */
export function requestedEntry(entries: Collection<Kept>, asked: unknown): string {
  const entry = entries.find(text(asked));
  return entry && !entry.is_removed ? entry.id : '';
}

/** The same where somebody has to hear that it is gone, such as of a place to which clients are sent. `own` may stay. */
export function requireEntry(entries: Collection<Kept>, noun: string, asked: unknown, own = ''): string {
  const id = text(asked);
  if (id === own) return own;
  const found = requestedEntry(entries, id);
  if (id && !found) throw refuse(`This ${noun} no longer exists. Please choose another one.`);
  return found;
}

/** `fields` are those by which records name it. */
export function removeEntry<T extends Kept>(
  { service: { store }, business }: Context,
  entries: Collection<T>,
  id: string,
  fields: readonly string[],
): void {
  if (fields.some((field) => store.isMentioned(business.id, field, id)))
    entries.change(id, { is_removed: 1 } as Partial<T>);
  else entries.remove(id);
}

/** Who enters a removed one again has it back, with all that has it: its id, or nothing when it is another one. */
export function restoreEntry<T extends Kept>(
  request: Fields,
  entries: Collection<T>,
  isSame: (entry: T) => boolean = () => true,
): string | undefined {
  if (request['id']) return undefined;
  const name = text(request['name']);
  const [back] = entries.where((one) => one.is_removed === 1 && one.name === name && isSame(one));
  return back && entries.change(back.id, { is_removed: 0 } as Partial<T>).id;
}
