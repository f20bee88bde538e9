import { EmptyError } from 'rxjs';
import { outcome } from './outcome';
import { type Reply, type ServerRecord, stripData } from './reply';

/** The service has answered that it won't tell. Its reason is the message, and may be empty. */
export class RefusedRead extends Error {}

/** What a read brought; an empty record for nothing. A refusal throws, so that nobody takes it for that. */
export function payloadOf<T = unknown>(reply: Reply | null | undefined): T {
  const { done, ended, error } = outcome(reply, 'result');
  if (ended) throw new EmptyError();
  if (!done) throw new RefusedRead(error);
  return stripData<T>(reply, reply?.message, {});
}

/** A record that has at least one field, such as settings. Without any it is no answer: saved, they would all be turned off. */
export function nonEmptyRecord(reply: Reply): ServerRecord {
  const record = payloadOf<ServerRecord>(reply);
  if (!Object.keys(record).length) throw new RefusedRead('');
  return record;
}

/** The record that some reads bring in `success`. Without one the service has told nothing, which is a refusal too. */
export function successOf(reply: Reply | null | undefined): ServerRecord {
  const { success } = payloadOf<{ readonly success?: ServerRecord }>(reply);
  if (!success) throw new RefusedRead('');
  return success;
}

/** The rows of a read, which the service sends as a list or under their ids. A refusal throws. */
export function rowsOf<T = object>(reply: Reply | null | undefined): readonly T[] {
  const payload = payloadOf(reply);
  return typeof payload === 'object' ? Object.values(payload as object) : [];
}
