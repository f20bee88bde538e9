import { type Reply, type ServerRecord, stripData } from './reply';

/**
 * How to recognise a successful write: by `success` in the payload, by any payload, by any `result` in the reply,
 * or by a test. The payload of a read can be false, or say `success: false`, without being an error.
 */
export type DoneRule = 'success' | 'payload' | 'result' | 'read' | ((payload: ServerRecord) => boolean);

export interface Outcome {
  readonly done: boolean;
  /** The session has ended. The user has been told, and is being taken to the login page. */
  readonly ended: boolean;
  /** The service's error message, or "" if it gave none. */
  readonly error: string;
  readonly payload: ServerRecord;
}

/**
 * Decides whether a write succeeded; use it for every reply. Any error in the reply or its payload means
 * failure, and the rule decides only if there is none.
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
  const done = !ended && !refusal && isDone(payload, reply, rule);
  return { done, ended, error: toText(refusal), payload };
}

function isDone(payload: ServerRecord, reply: Reply, rule: DoneRule): boolean {
  if (!reply.result || rule === 'read') return Boolean(reply.result);
  // The service may say that a write failed without giving a reason.
  const content = (reply.result as ServerRecord)[reply.message ?? ''];
  if ([payload['success'], content].some((answer) => answer === false || answer === 0)) return false;
  if (rule === 'result') return true;
  // Some deletions return true instead of a payload.
  if (rule === 'payload') return reply.result === true || Boolean(content);
  const fields = reply.message === 'success' ? (reply.result as ServerRecord) : payload;
  return rule === 'success' ? Boolean(fields['success']) : rule(fields);
}

function toText(error: unknown): string {
  if (typeof error === 'string') return error;
  if (Array.isArray(error)) return error.map(toText).filter(Boolean).join('<br/>');
  if (error && typeof error === 'object') return toText(Object.values(error));
  return '';
}
