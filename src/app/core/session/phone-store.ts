/**
 * The texts that the phone keeps beyond a run of the app. Where it is full, or lets nobody store anything, they last as long
 * as the app is open: keeping may fail, working may not.
 */
class PhoneStore {
  /** What the phone hasn't taken. */
  readonly #unkept = new Map<string, string>();

  get(key: string): string | null {
    return this.#unkept.get(key) ?? attempt(() => localStorage.getItem(key)) ?? null;
  }

  set(key: string, text: string): void {
    this.#unkept.set(key, text);
    attempt(() => {
      localStorage.setItem(key, text);
      this.#unkept.delete(key);
    });
  }

  remove(key: string): void {
    this.#unkept.delete(key);
    attempt(() => localStorage.removeItem(key));
  }

  clear(): void {
    this.#unkept.clear();
    attempt(() => localStorage.clear());
  }
}

function attempt<T>(act: () => T): T | undefined {
  try {
    return act();
  } catch (error) {
    console.error('The phone keeps nothing', error);
    return undefined;
  }
}

export const phoneStore = new PhoneStore();
