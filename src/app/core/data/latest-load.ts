import { signal } from '@angular/core';
import { RefusedRead } from './read-reply';

/** Loads something, again if need be: the newest load wins, and a failure is marked for `app-retry`. It never rejects. */
export class LatestLoad {
  readonly hasFailed = signal(false);
  /** Why the service won't tell, in its own words: mostly because it is gone. "" also when the connection broke. */
  readonly refusal = signal('');
  #newest?: Promise<unknown>;

  async run<T>(reading: Promise<T>, take: (found: T) => void): Promise<void> {
    this.#newest = reading;
    this.#mark(false);
    try {
      const found = await reading;
      if (this.#newest === reading) take(found);
    } catch (error) {
      // The data road has told that something failed; the page says what.
      if (this.#newest === reading) this.#mark(true, error);
    }
  }

  /** What is still on its way comes too late. */
  drop(): void {
    this.#newest = undefined;
    this.#mark(false);
  }

  #mark(hasFailed: boolean, error?: unknown): void {
    this.hasFailed.set(hasFailed);
    this.refusal.set(reasonOf(error));
  }
}

export const reasonOf = (error: unknown): string => (error instanceof RefusedRead ? error.message : '');
