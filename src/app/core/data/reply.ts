/** A response of the service. The payload is in `result`, under the key given by `message`. */
export interface Reply<T = unknown> {
  readonly result?: Record<string, T> | boolean | null;
  readonly message?: string;
  readonly error?: unknown;
  readonly error_code?: number;
}

/** A record in the service's format. */
export type ServerRecord = Record<string, unknown>;

/** Replaces a response that arrived after the session had ended. */
export const EMPTY_REPLY: Reply = Object.freeze({});

/** Returns the value in the reply's `result` under this key, or the fallback if there is none. */
export function stripData<T = unknown>(
  reply: Reply | null | undefined,
  key = reply?.message,
  fallback: unknown = [],
): T {
  const result = reply?.result as Record<string, unknown> | null | undefined;
  return ((key && result && typeof result === 'object' && result[key]) || fallback) as T;
}
