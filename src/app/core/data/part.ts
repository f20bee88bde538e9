import { type WritableSignal, signal } from '@angular/core';
import { LatestLoad } from './latest-load';

/** What a page loads by itself beside its other parts: `Choices` for a list, `OneRecord` for a record. */
export abstract class Part<T, R extends T = T> {
  readonly isLoaded = signal(false);
  readonly #latest = new LatestLoad();
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;

  /** `name` is what the user reads: "payment categories". */
  constructor(
    readonly name: string,
    private readonly read: () => Promise<R>,
    protected readonly found: WritableSignal<T>,
  ) {}

  /** Loads it, again if need be. It never rejects. */
  readonly load = (): Promise<void> =>
    this.#latest.run(this.read(), (found) => {
      this.found.set(found);
      this.isLoaded.set(true);
    });

  /** For a question that has changed: what was there is no answer to it. */
  readonly renew = (): Promise<void> => {
    this.isLoaded.set(false);
    return this.load();
  };
}
