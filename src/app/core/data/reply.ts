/** What the service answers: the payload lies in `result` under the key that `message` names. */
export interface Reply<T = unknown> {
  readonly result?: Record<string, T> | boolean | null;
  readonly message?: string;
  readonly error?: unknown;
  readonly error_code?: number;
}

/** A record as the service sends or takes it. */
export type ServerRecord = Record<string, unknown>;

/** The reply that stands in for one that a session end has swallowed. */
export const EMPTY_REPLY: Reply = Object.freeze({});

/** The member of a reply's `result` under the key, or the fallback when there is none. */
export function stripData<T = unknown>(
  reply: Reply | null | undefined,
  key = reply?.message,
  fallback: unknown = [],
): T {
  const result = reply?.result as Record<string, unknown> | null | undefined;
  return ((key && result && typeof result === 'object' && result[key]) || fallback) as T;
}
