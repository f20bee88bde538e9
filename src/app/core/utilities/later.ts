const waiting: (() => Promise<unknown>)[] = [];

/**
 * Code that the first page can do without: `later(() => import('…'))`. It comes at the first call, or by `fetchLater`.
 * What couldn't be fetched is asked for again at the next call.
 */
export function later<T>(load: () => Promise<T>): () => Promise<T> {
  let loaded: Promise<T> | undefined;
  const get = () =>
    (loaded ??= load().catch((error: unknown) => {
      loaded = undefined;
      throw error;
    }));
  waiting.push(get);
  return get;
}

/** Fetches all of it while nobody waits, so that it is there when the connection is gone. */
export async function fetchLater(): Promise<void> {
  await Promise.allSettled(waiting.map((get) => get()));
}
