import { signal } from '@angular/core';
import { LatestLoad } from './latest-load';

/**
 * A list that a page needs beside its own rows, such as the categories to choose from. Each arrives by itself, and when it
 * can't be read `app-retry` names it and offers to try again.
 */
export class Choices<T> {
  readonly rows = signal<readonly T[]>([]);
  readonly isLoaded = signal(false);
  readonly #latest = new LatestLoad();
  readonly hasFailed = this.#latest.hasFailed;

  /** `name` is what the user reads: "payment categories". */
  constructor(
    readonly name: string,
    private readonly read: () => Promise<readonly T[]>,
  ) {}

  /** Loads the list, again if need be. It never rejects. */
  readonly load = (): Promise<void> =>
    this.#latest.run(this.read(), (rows) => {
      this.rows.set(rows);
      this.isLoaded.set(true);
    });

  /** For a question that has changed: what was there is no answer to it. */
  readonly renew = (): Promise<void> => {
    this.isLoaded.set(false);
    return this.load();
  };
}
