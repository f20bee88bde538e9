import { EmptyError } from 'rxjs';
import { outcome } from './outcome';
import { type Reply, type ServerRecord, stripData } from './reply';

/** The service refused to return the data. The message is its reason, which may be empty. */
export class RefusedRead extends Error {}

/** Returns the payload of a read, or an empty record if there is none. Throws if the service refused. */
export function payloadOf<T = unknown>(reply: Reply | null | undefined): T {
  const { done, ended, error } = outcome(reply, 'read');
  if (ended) throw new EmptyError();
  if (!done) throw new RefusedRead(error);
  return stripData<T>(reply, reply?.message, {});
}

/**
 * For records that always have fields, such as settings. Throws if there are none, as saving an empty record
 * would turn every setting off.
 */
export function nonEmptyRecord(reply: Reply): ServerRecord {
  const record = payloadOf<ServerRecord>(reply);
  if (!Object.keys(record).length) throw new RefusedRead('');
  return record;
}

/** For reads that return their record in `success`. Throws if it is missing. */
export function successOf(reply: Reply | null | undefined): ServerRecord {
  const { success } = payloadOf<{ readonly success?: ServerRecord }>(reply);
  if (!success) throw new RefusedRead('');
  return success;
}

/**
 * Returns the rows of a read, sent either as a list or as an object with the ids as keys. Throws if the
 * service refused.
 */
export function rowsOf<T = object>(reply: Reply | null | undefined): readonly T[] {
  const payload = payloadOf(reply);
  return typeof payload === 'object' ? Object.values(payload as object) : [];
}
