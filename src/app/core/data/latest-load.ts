import { signal } from '@angular/core';

/** Loads something, again if need be: the newest load wins, and a failure is marked for `app-retry`. It never rejects. */
export class LatestLoad {
  readonly hasFailed = signal(false);
  #newest?: Promise<unknown>;

  async run<T>(reading: Promise<T>, take: (found: T) => void): Promise<void> {
    this.#newest = reading;
    this.hasFailed.set(false);
    try {
      const found = await reading;
      if (this.#newest === reading) take(found);
    } catch {
      // The data road has told that something failed; the page says what.
      if (this.#newest === reading) this.hasFailed.set(true);
    }
  }

  /** What is still on its way comes too late. */
  drop(): void {
    this.#newest = undefined;
    this.hasFailed.set(false);
  }
}
