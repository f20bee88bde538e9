import { type WritableSignal, signal } from '@angular/core';
import { LatestLoad } from './latest-load';

/** Data that a page loads independently of the rest: `Choices` for a list, `OneRecord` for a record. */
export abstract class Part<T, R extends T = T> {
  readonly isLoaded = signal(false);
  readonly #latest = new LatestLoad();
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;

  /** `name` is used in the message if loading fails, such as "payment categories". */
  constructor(
    readonly name: string,
    private readonly read: () => Promise<R>,
    protected readonly found: WritableSignal<T>,
  ) {}

  /** Loads or reloads the data. Never rejects. */
  readonly load = (): Promise<void> => this.#load();

  /** Reloads the data unasked. Without a connection, the page stays as it is: nothing moves under the user's finger. */
  reloadQuietly(): Promise<void> {
    return this.#load(true);
  }

  /** Ignores a load that is still running. Call this when the user changes the data. */
  dropLoad(): void {
    this.#latest.drop();
  }

  /** Loads different data, e.g. for another client, and treats the old data as missing until then. */
  readonly renew = (): Promise<void> => {
    this.isLoaded.set(false);
    return this.load();
  };

  #load(isQuiet = false): Promise<void> {
    const show = (found: R) => {
      this.found.set(found);
      this.isLoaded.set(true);
    };
    return this.#latest.run(this.read(), show, isQuiet);
  }
}
