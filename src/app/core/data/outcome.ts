import { type Reply, type ServerRecord, stripData } from './reply';

/** When a write counts as done: the payload carries `success`, or the reply carries a `result` at all. */
export type DoneRule = 'success' | 'result' | ((payload: ServerRecord) => boolean);

export interface Outcome {
  readonly done: boolean;
  /** The session has ended; the user has been told and is on the way to the login page. */
  readonly ended: boolean;
  /** The service's own text for the user, when it gave one. */
  readonly error: string;
  readonly payload: ServerRecord;
}

/**
 * The one judgement of a write's reply. It is refused when the envelope or the payload carries an error, whatever
 * else the reply says; only then does the rule decide.
 */
export function outcome(reply: Reply | null | undefined, rule: DoneRule = 'success'): Outcome {
  const ended = !reply || Object.keys(reply).length === 0;
  const content = stripData<unknown>(reply, reply?.message, {});
  const payload = (content && typeof content === 'object' ? content : {}) as ServerRecord;
  const { success, error, errors, error_message } = payload;
  const refusal = [
    error,
    errors,
    error_message,
    (success as ServerRecord | null)?.['error'],
    reply?.error,
  ].find(Boolean);
  const done = !ended && !refusal && Boolean(reply?.result) && isDone(payload, reply, rule);
  return { done, ended, error: toText(refusal), payload };
}

function isDone(payload: ServerRecord, reply: Reply, rule: DoneRule): boolean {
  if (rule === 'result') return true;
  const judged = reply.message === 'success' ? (reply.result as ServerRecord) : payload;
  return rule === 'success' ? Boolean(judged['success']) : rule(judged);
}

function toText(error: unknown): string {
  if (typeof error === 'string') return error;
  if (Array.isArray(error)) return error.map(toText).filter(Boolean).join('<br/>');
  if (error && typeof error === 'object') return toText(Object.values(error));
  return '';
}
