import type { Context } from './context.ts';
import type { Collection } from './store.ts';
import type { Fields } from './values.ts';

/**
 * Functions that turn a field of a request into its stored value: `text`, `longText`, `flag`, `idOf`, or any other that
 * may `refuse`.
 */
type Readers = Readonly<Record<string, (value: unknown) => unknown>>;
type Read<R extends Readers> = { readonly [K in keyof R]: ReturnType<R[K]> };

/** The records of this kind in the business of the signed-in user. */
export type Records<T extends object> = (context: Context) => Collection<T>;

export interface Kind<T extends object> extends Records<T> {
  /** Reads the fields from a request: all of them for a new record, otherwise only those in the request. */
  readonly read: (request: Fields, context: Context, isNew: boolean) => Partial<T>;
}

/**
 * Defines a kind of record and how each field is read from a request. The record's type follows from that:
 *
 *     export const clientNotes = kind('client_note', { client_id: requiredClientId, note_body: longText });
 *     export type Note = RecordOf<typeof clientNotes>;
 *
 * `added` returns the fields of a new record that don't come from the request.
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
