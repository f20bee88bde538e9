import { clientFor } from './access.ts';
import type { Code } from './area.ts';
import type { Context } from './context.ts';
import type { Collection, Stored } from './store.ts';
import { refuse } from './refusal.ts';
import { idOf, text } from './values.ts';
import type { Fields } from './values.ts';

interface List<T extends object> {
  readonly records: (context: Context) => Collection<T>;
  /** The request's field that names the record to change, where it isn't `id`. */
  readonly idIn?: string;
  /** What a request stores, for a new record the whole of it. */
  readonly values: (request: Fields, context: Context, before: Stored<T> | undefined) => T;
  /** What a save answers; `{success: true}` when nothing is said. */
  readonly saved?: (record: Stored<T>, isNew: boolean) => unknown;
  /** What the business loses with a record. */
  readonly removed?: (record: Stored<T>, context: Context) => void;
  /** What a deletion answers. */
  readonly deleted?: true;
}

/** For `saved`: some lists answer a new record's id in place of `true`. */
export const newId = ({ id }: Stored<object>, isNew: boolean) => (isNew ? { success: id } : undefined);

export function required(value: unknown): string {
  const name = text(value);
  if (!name) throw refuse('Please enter a name.');
  return name;
}

/** A record about a client is for those alone who may see that client. */
function theirs<T extends object>(record: T, context: Context): T {
  if ('client_id' in record && record.client_id) clientFor(context, record.client_id);
  return record;
}

/** The save and the delete of a plain list; its read is a line of its own. */
export function writesTo<T extends object>(list: List<T>): Pick<Code, 'set' | 'delete'> {
  return {
    set: (request, context) => {
      const records = list.records(context);
      const id = idOf(request[list.idIn ?? 'id']);
      const before = id ? theirs(records.get(id), context) : undefined;
      const values = theirs(list.values(request, context, before), context);
      const record = before ? records.change(before.id, values) : records.add(values);
      return list.saved?.(record, !before);
    },
    delete: (request, context) => {
      const records = list.records(context);
      const record = theirs(records.get(request['delete_id']), context);
      records.remove(record.id);
      list.removed?.(record, context);
      return list.deleted;
    },
  };
}
