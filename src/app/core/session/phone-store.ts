/**
 * Stores texts on the device. If its storage is full or blocked, they are kept in memory until the app
 * closes.
 */
class PhoneStore {
  /** Texts that couldn't be stored on the device. */
  readonly #unsaved = new Map<string, string>();

  constructor(private readonly storage: () => Storage) {}

  get(key: string): string | null {
    return this.#unsaved.get(key) ?? attempt(() => this.storage().getItem(key)) ?? null;
  }

  set(key: string, text: string): void {
    this.#unsaved.set(key, text);
    attempt(() => {
      this.storage().setItem(key, text);
      this.#unsaved.delete(key);
    });
  }

  remove(key: string): void {
    this.#unsaved.delete(key);
    attempt(() => this.storage().removeItem(key));
  }

  clear(): void {
    this.#unsaved.clear();
    attempt(() => this.storage().clear());
  }
}

function attempt<T>(act: () => T): T | undefined {
  try {
    return act();
  } catch (error) {
    console.error('Unable to store on this device', error);
    return undefined;
  }
}

/** Kept when the app closes. */
export const phoneStore = new PhoneStore(() => localStorage);
/** Kept when the page reloads, until the window closes. */
export const windowStore = new PhoneStore(() => sessionStorage);
