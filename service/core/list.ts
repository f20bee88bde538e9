import type { Code } from './area.ts';
import type { Context } from './context.ts';
import type { Collection, Stored } from './store.ts';
import { idOf } from './values.ts';
import type { Fields } from './values.ts';

interface List<T extends object> {
  readonly records: (context: Context) => Collection<T>;
  /** What a request stores, for a new record the whole of it. */
  readonly values: (request: Fields, context: Context, before: Stored<T> | undefined) => T;
  /** What a save answers; `{success: true}` when nothing is said. */
  readonly saved?: (record: Stored<T>, isNew: boolean) => unknown;
  /** What the business loses with a record. */
  readonly removed?: (record: Stored<T>, context: Context) => void;
  /** What a deletion answers. */
  readonly deleted?: true;
}

/** The save and the delete of a plain list; its read is a line of its own. */
export function writesTo<T extends object>(list: List<T>): Pick<Code, 'set' | 'delete'> {
  return {
    set: (request, context) => {
      const records = list.records(context);
      const id = idOf(request['id']);
      const before = id ? records.get(id) : undefined;
      const values = list.values(request, context, before);
      const record = before ? records.change(before.id, values) : records.add(values);
      return list.saved?.(record, !before);
    },
    delete: (request, context) => {
      const records = list.records(context);
      const record = records.get(request['delete_id']);
      records.remove(record.id);
      list.removed?.(record, context);
      return list.deleted;
    },
  };
}
