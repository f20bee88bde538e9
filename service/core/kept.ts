import type { Context } from './context.ts';
import type { Collection } from './store.ts';
import { text } from './values.ts';
import type { Fields } from './values.ts';

/** An entry by which records are sorted. Removed, it stays with those that have it; nothing new gets it. */
export interface Kept {
  readonly name: string;
  readonly is_removed?: 0 | 1;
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
