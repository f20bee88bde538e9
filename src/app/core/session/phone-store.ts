/**
 * Texts that the phone keeps. Where it is full, or lets nobody store anything, they last as long as the app is open: keeping may
 * fail, working may not.
 */
class PhoneStore {
  /** What the phone hasn't taken. */
  readonly #unkept = new Map<string, string>();

  constructor(private readonly storage: () => Storage) {}

  get(key: string): string | null {
    return this.#unkept.get(key) ?? attempt(() => this.storage().getItem(key)) ?? null;
  }

  set(key: string, text: string): void {
    this.#unkept.set(key, text);
    attempt(() => {
      this.storage().setItem(key, text);
      this.#unkept.delete(key);
    });
  }

  remove(key: string): void {
    this.#unkept.delete(key);
    attempt(() => this.storage().removeItem(key));
  }

  clear(): void {
    this.#unkept.clear();
    attempt(() => this.storage().clear());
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

/** What outlives a run of the app. */
export const phoneStore = new PhoneStore(() => localStorage);
/** What outlives a reload, and ends with the window. */
export const windowStore = new PhoneStore(() => sessionStorage);
