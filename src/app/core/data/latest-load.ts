import { signal } from '@angular/core';
import { RefusedRead } from './read-reply';

/**
 * Loads something once or repeatedly. Only the newest load counts, and `app-retry` shows a failure. Never
 * rejects.
 */
export class LatestLoad {
  readonly hasFailed = signal(false);
  /**
   * The service's reason for refusing, usually that the record no longer exists. "" for connection errors.
   */
  readonly refusal = signal('');
  #newest?: Promise<unknown>;

  /** With `isQuiet`, a lost connection neither shows a failure nor hides an earlier one. */
  async run<T>(reading: Promise<T>, take: (found: T) => void, isQuiet = false): Promise<void> {
    this.#newest = reading;
    if (!isQuiet) this.#mark(false);
    try {
      const found = await reading;
      if (this.#newest !== reading) return;
      this.#mark(false);
      take(found);
    } catch (error) {
      // `BaseDataService` has shown a general error message. The page says what couldn't be loaded.
      if (this.#newest === reading && (!isQuiet || error instanceof RefusedRead)) this.#mark(true, error);
    }
  }

  /** Ignores a load that is still running. */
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
