import { signal } from '@angular/core';

/**
 * A list that a page needs beside its own rows, such as the categories to choose from. Each arrives by itself, and when it
 * can't be read `app-retry` names it and offers to try again.
 */
export class Choices<T> {
  readonly rows = signal<readonly T[]>([]);
  readonly isLoaded = signal(false);
  readonly hasFailed = signal(false);
  #newest?: Promise<readonly T[]>;

  /** `name` is what the user reads: "payment categories". */
  constructor(
    readonly name: string,
    private readonly read: () => Promise<readonly T[]>,
  ) {}

  /** Loads the list, again if need be. It never rejects. */
  readonly load = async (): Promise<void> => {
    const reading = this.read();
    this.#newest = reading;
    this.hasFailed.set(false);
    try {
      const rows = await reading;
      if (this.#newest !== reading) return;
      this.rows.set(rows);
      this.isLoaded.set(true);
    } catch {
      // The data road has told that something failed; the page says what.
      if (this.#newest === reading) this.hasFailed.set(true);
    }
  };

  /** For a question that has changed: what was there is no answer to it. */
  readonly renew = (): Promise<void> => {
    this.isLoaded.set(false);
    return this.load();
  };
}
