import { checkRights, requestedClient, clientFor, clientVisibilityTest } from './access.ts';
import type { Handler, Handlers, Rights } from './area.ts';
import type { Context } from './context.ts';
import type { Kind, Records } from './kind.ts';
import { refuse } from './refusal.ts';
import type { Stored } from './store.ts';
import { idOf, pageOf, text } from './values.ts';
import type { Fields } from './values.ts';

/** Turns stored records into what the app reads; made once for a whole list. */
type Writer<T extends object> = (context: Context) => (record: Stored<T>) => unknown;

interface Reading<T extends object> {
  /** Which records the request asks for; made once for a whole list. */
  readonly where?: (request: Fields, context: Context) => (record: Stored<T>) => boolean;
  /** By `page`, or by `offset` and `limit`; else all of them. */
  readonly isPaged?: true;
  /** For `ofClient`: which records are a client's, where that isn't only those with their id. */
  readonly isTheirs?: (context: Context, clientId: string) => (record: Stored<T>) => boolean;
}

const whole = () => (record: object) => record;

/** One client's records, latest first, for who may see that client. A signed-in client needs no id to ask. */
export function ofClient<T extends { readonly client_id: string | null }>(
  records: Records<T>,
  writer: Writer<T> = whole,
  reading: Reading<T> = {},
): Handler {
  return (request, context) => {
    const { id } = requestedClient(context, request);
    const isTheirs = reading.isTheirs?.(context, id) ?? (({ client_id }) => client_id === id);
    return rowsOf(records(context).where(isTheirs), writer, reading, request, context);
  };
}

/** Latest first, and of those about a client only what is for the asker's eyes. */
export function ofEveryClient<T extends object>(
  records: Records<T>,
  writer: Writer<T> = whole,
  reading: Reading<T> = {},
): Handler {
  return (request, context) => rowsOf(seen(context, records), writer, reading, request, context);
}

/** What the asker may see of a kind of record: those about a client go by who may see that client. */
export function seen<T extends object>(context: Context, records: Records<T>): Stored<T>[] {
  const sees = clientVisibilityTest(context);
  return records(context).where((record) => {
    const client = clientIn(record);
    return client === null || sees(client);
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
  const meant = latestFirst(where ? found.filter(where(request, context)) : found);
  return (isPaged ? pageOf(meant, request) : meant).map(writer(context));
}

/** For `sort`. */
export const byName = (one: { readonly name: string }, other: { readonly name: string }): number =>
  one.name.localeCompare(other.name);

/**
 * By their `date` where they have one; of one moment, and without a date, what was made last comes first. Who gives
 * no more than a day means all of it.
 */
export function latestFirst<T extends { readonly id: string }>(records: readonly T[]): T[] {
  const dated = records.map((record) => ({
    record,
    id: Number(record.id),
    date: 'date' in record ? String(record.date).replace(' 00:00:00', ' 24') : '',
  }));
  return dated
    .sort((one, other) => (one.date === other.date ? other.id - one.id : one.date < other.date ? 1 : -1))
    .map(({ record }) => record);
}

export const rowsById = <T extends { readonly id: string }>(rows: readonly T[]): Record<string, T> =>
  Object.fromEntries(rows.map((row) => [row.id, row]));

/** For codes that answer a map: the rows of a list by their id. */
export function byId(list: Handler): Handler {
  return (request, context) => rowsById(list(request, context) as readonly { readonly id: string }[]);
}

/** The record, for who may see the client whom it is about. */
export function recordFor<T extends object>(context: Context, records: Records<T>, id: unknown): Stored<T> {
  return theirs(records(context).get(id), context);
}

function theirs<T extends object>(record: T, context: Context): T {
  const client = clientIn(record);
  if (client) clientFor(context, client);
  return record;
}

type Writes = Required<Pick<Handlers, 'set' | 'delete'>>;

interface Writing<T extends object, V = Partial<T>> {
  /** The request's field that names the record to change, where it isn't `id`. */
  readonly idIn?: string;
  /** What the kind's own readers can't tell from the request. */
  readonly values?: (request: Fields, context: Context, before: Stored<T> | undefined) => V;
  /** What a save answers; `{success: true}` when nothing is said. */
  readonly saved?: (record: Stored<T>, isNew: boolean, context: Context) => unknown;
  /** What the business loses with a record. */
  readonly removed?: (record: Stored<T>, context: Context) => void;
}

/** For `saved`: some lists answer a new record's id in place of `true`. */
export const newId = ({ id }: Stored<object>, isNew: boolean) => (isNew ? { success: id } : undefined);

export function required(value: unknown): string {
  const name = text(value);
  if (!name) throw refuse('Please enter a name.');
  return name;
}

/** Reads `client_id` in a kind whose records are all about a client. */
export function requiredClientId(value: unknown): string {
  const id = idOf(value);
  if (!id) throw refuse('Please choose a client.');
  return id;
}

/**
 * The save and the delete of a list. A record about a client is for those alone who may see that client, before the
 * change and after it.
 */
export function writesTo<T extends object>(records: Kind<T>, writing?: Writing<T>): Writes;
/** Without readers `values` gives the whole record. */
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
      theirs(values, context);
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

/** One of the things that a code does; with rights of its own where the code's don't do. */
type Mode = Handler | (Rights & { readonly run: Handler });

/** For codes that do several things, of which the request's field `mode` (or another) names one. */
export function byMode(modes: Readonly<Record<string, Mode>>, field = 'mode'): Handler {
  const known = new Map(Object.entries(modes));
  const handler = (request: Fields, context: Context) => {
    const mode = known.get(text(request[field]));
    if (!mode) throw refuse('Unknown request.');
    if (typeof mode === 'function') return mode(request, context);
    checkRights(mode, context, false);
    return mode.run(request, context);
  };
  return Object.assign(handler, {
    modes: { field, names: [...known.keys()] },
    wantsRight: Object.values(modes).some((mode) => typeof mode === 'function'),
  });
}
