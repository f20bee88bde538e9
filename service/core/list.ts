import { checkRights, requestedClient, clientFor, clientVisibilityTest } from './access.ts';
import type { Handler, Handlers, Rights } from './area.ts';
import type { Context } from './context.ts';
import type { Kind, Records } from './kind.ts';
import { refuse } from './refusal.ts';
import type { Stored } from './store.ts';
import { idOf, pageOf, text } from './values.ts';
import type { Fields } from './values.ts';

/** Turns stored records into what the app reads. Created once per list. */
type Writer<T extends object> = (context: Context) => (record: Stored<T>) => unknown;

interface Reading<T extends object> {
  /** Filters the records by the request. Created once per list. */
  readonly where?: (request: Fields, context: Context) => (record: Stored<T>) => boolean;
  /** Returns one page, selected by `page`, or by `offset` and `limit`. */
  readonly isPaged?: true;
  /** For `ofClient`: tests whether a record is about the client, if `client_id` alone doesn't say so. */
  readonly isTheirs?: (context: Context, clientId: string) => (record: Stored<T>) => boolean;
}

const asStored = () => (record: object) => record;

/** A client's records, newest first, for users who can see that client. The default is the signed-in client. */
export function ofClient<T extends { readonly client_id: string | null }>(
  records: Records<T>,
  writer: Writer<T> = asStored,
  reading: Reading<T> = {},
): Handler {
  return (request, context) => {
    const { id } = requestedClient(context, request);
    const isTheirs = reading.isTheirs?.(context, id) ?? (({ client_id }) => client_id === id);
    return rowsOf(records(context).where(isTheirs), writer, reading, request, context);
  };
}

/** All records that the signed-in user can see, newest first. */
export function ofEveryClient<T extends object>(
  records: Records<T>,
  writer: Writer<T> = asStored,
  reading: Reading<T> = {},
): Handler {
  return (request, context) => rowsOf(visibleRecords(context, records), writer, reading, request, context);
}

/** The records of a kind that the signed-in user can see. Those about a client require access to that client. */
export function visibleRecords<T extends object>(context: Context, records: Records<T>): Stored<T>[] {
  const canSee = clientVisibilityTest(context);
  return records(context).where((record) => {
    const client = clientIn(record);
    return client === null || canSee(client);
  });
}

const clientIn = (record: object) => ('client_id' in record ? idOf(record.client_id) : null);

function rowsOf<T extends object>(
  found: readonly Stored<T>[],
  writer: Writer<T>,
  { where, isPaged }: Reading<T>,
  request: Fields,
  context: Context,
): unknown[] {
  const sorted = latestFirst(where ? found.filter(where(request, context)) : found);
  return (isPaged ? pageOf(sorted, request) : sorted).map(writer(context));
}

export const byName = (a: { readonly name: string }, b: { readonly name: string }): number =>
  a.name.localeCompare(b.name);

/** Sorts by date if there is one, and then by id. A date without a time counts as the end of that day. */
export function latestFirst<T extends { readonly id: string }>(records: readonly T[]): T[] {
  const dated = records.map((record) => ({
    record,
    id: Number(record.id),
    date: dateIn(record).replace(' 00:00:00', ' 24'),
  }));
  return dated
    .sort((a, b) => (a.date === b.date ? b.id - a.id : a.date < b.date ? 1 : -1))
    .map(({ record }) => record);
}

function dateIn(record: object): string {
  if ('date' in record) return String(record.date);
  return 'created_date' in record ? String(record.created_date) : '';
}

export const rowsById = <T extends { readonly id: string }>(rows: readonly T[]): Record<string, T> =>
  Object.fromEntries(rows.map((row) => [row.id, row]));

/** For codes that answer with a map: the rows of a list by their id. */
export function byId(list: Handler): Handler {
  return (request, context) => rowsById(list(request, context) as readonly { readonly id: string }[]);
}

/** Refuses the request if the record is about a client whom the signed-in user can't see. */
export function recordFor<T extends object>(context: Context, records: Records<T>, id: unknown): Stored<T> {
  return requireVisible(records(context).get(id), context);
}

function requireVisible<T extends object>(record: T, context: Context): T {
  const client = clientIn(record);
  if (client) clientFor(context, client);
  return record;
}

type Writes = Required<Pick<Handlers, 'set' | 'delete'>>;

interface Writing<T extends object, V = Partial<T>> {
  /** The request's field with the id of the record, if it isn't `id`. */
  readonly idIn?: string;
  /** Values that the kind's own readers can't get from the request. */
  readonly values?: (request: Fields, context: Context, before: Stored<T> | undefined) => V;
  /** The payload after saving. If undefined, the reply is `{success: true}`. */
  readonly saved?: (record: Stored<T>, isNew: boolean, context: Context) => unknown;
  /** Called after a record was deleted. */
  readonly removed?: (record: Stored<T>, context: Context) => void;
}

/** For `saved`: some lists answer with a new record's id instead of `true`. */
export const newId = ({ id }: Stored<object>, isNew: boolean) => (isNew ? { success: id } : undefined);

export function requiredName(value: unknown): string {
  const name = text(value);
  if (!name) throw refuse('Please enter a name.');
  return name;
}

/** Reads `client_id` if every record of the kind is about a client. */
export function requiredClientId(value: unknown): string {
  const id = idOf(value);
  if (!id) throw refuse('Please choose a client.');
  return id;
}

/**
 * Saves and deletes the records of a list. If a record is about a client, the user must be able to see that client,
 * both before and after the change.
 */
export function writesTo<T extends object>(records: Kind<T>, writing?: Writing<T>): Writes;
/** If the kind has no readers, `values` returns the whole record. */
export function writesTo<T extends object>(
  records: Records<T>,
  writing: Writing<T, T> & Required<Pick<Writing<T, T>, 'values'>>,
): Writes;
export function writesTo<T extends object>(
  records: Records<T> & Partial<Kind<T>>,
  writing: Writing<T> = {},
): Writes {
  return {
    set: (request, context) => {
      const id = idOf(request[writing.idIn ?? 'id']);
      const before = id ? recordFor(context, records, id) : undefined;
      const values = {
        ...records.read?.(request, context, !before),
        ...writing.values?.(request, context, before),
      } as T;
      requireVisible(values, context);
      const record = before ? records(context).change(before.id, values) : records(context).add(values);
      return writing.saved?.(record, !before, context);
    },
    delete: (request, context) => {
      const record = recordFor(context, records, request['delete_id']);
      records(context).remove(record.id);
      writing.removed?.(record, context);
    },
  };
}

/** One action of a code. It can have its own rights. */
type Mode = Handler | (Rights & { readonly run: Handler });

/** For codes with several actions, which the request selects by `mode` or another field. */
export function byMode(modes: Readonly<Record<string, Mode>>, field = 'mode'): Handler {
  const handlers = new Map(Object.entries(modes));
  const handler = (request: Fields, context: Context) => {
    const mode = handlers.get(text(request[field]));
    if (!mode) throw refuse('Unknown request.');
    if (typeof mode === 'function') return mode(request, context);
    checkRights(mode, context, false);
    return mode.run(request, context);
  };
  return Object.assign(handler, {
    modes: { field, names: [...handlers.keys()] },
    wantsRight: Object.values(modes).some((mode) => typeof mode === 'function'),
  });
}
