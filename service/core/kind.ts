import type { Context } from './context.ts';
import type { Collection } from './store.ts';
import type { Fields } from './values.ts';

/** Turn what a request carries into what is stored: `text`, `longText`, `flag`, `idOf`, or any function that may `refuse`. */
type Readers = Readonly<Record<string, (value: unknown) => unknown>>;
type Read<R extends Readers> = { readonly [K in keyof R]: ReturnType<R[K]> };

/** Those that the asker's business has. */
export type Records<T extends object> = (context: Context) => Collection<T>;

export interface Kind<T extends object> extends Records<T> {
  /** What a request says of a record: of a new one every field, else only those that it carries. */
  readonly read: (request: Fields, context: Context, isNew: boolean) => Partial<T>;
}

/**
 * Names a kind of record and says how each field is read from a request. The record's type follows from that:
 *
 *     export const clientNotes = kind('client_note', { client_id: requiredClientId, note_body: longText });
 *     export type Note = RecordOf<typeof clientNotes>;
 *
 * `added` gives the fields of a new record that no request names.
 */
export function kind<R extends Readers, A extends object = object>(
  name: string,
  readers: R,
  added?: (context: Context) => A,
): Kind<Read<R> & Readonly<A>> {
  type T = Read<R> & Readonly<A>;
  const records: Records<T> = (context) => context.collection(name);
  const read = (request: Fields, context: Context, isNew: boolean) => ({
    ...(isNew && added?.(context)),
    ...Object.fromEntries(
      Object.entries(readers)
        .filter(([field]) => isNew || Object.hasOwn(request, field))
        .map(([field, reader]) => [field, reader(request[field])]),
    ),
  });
  return Object.assign(records, { read: read as Kind<T>['read'] });
}

export type RecordOf<K> = K extends Records<infer T> ? T : never;
