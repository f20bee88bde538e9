import { type WritableSignal, effect, inject, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { onReturn } from '@core/page/on-return';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { LatestLoad } from './latest-load';
import { shouldRefresh, timed } from './refresh-timing';

interface Source<T> {
  /** The name in the message if loading fails, such as "summary". */
  readonly name: string;
  /** When the figures were last requested. It is a function, as slices are replaced when the session ends. */
  readonly time: () => WritableSignal<number>;
  readonly read: () => Promise<T>;
  readonly show: (figures: T) => void;
}

/**
 * Totals or counts that one part of a page shows, such as a balance. They load independently of the rest
 * (`app-retry` offers to try again), and the old figures stay until the new ones arrive. They reload on a
 * later visit, when the user returns to the app, after the user has changed anything, and after a change was
 * refused or got no response. Create it in a field initialiser, and call `enter` whenever the page is entered.
 */
export class Figures<T> {
  readonly #state = inject(StateService);
  readonly #router = inject(Router);
  readonly #source: Source<T>;
  readonly #latest = new LatestLoad();
  readonly name: string;
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;
  /** The navigation that led to the figures, to tell whether the user is still on that page. */
  #navigation?: Navigation | null;
  /** When the load that is still running began, by the signal that it will update. */
  readonly #begun = new WeakMap<object, number>();

  constructor(source: Source<T>) {
    this.#source = source;
    this.name = source.name;
    effect(() => {
      const refusalTime = this.#state.globalState.latestRefusalTime();
      untracked(() => {
        if (this.#isVisible() && !this.hasFailed() && refusalTime > source.time()()) void this.load();
      });
    });
    onReturn(() => {
      if (this.#isVisible()) void this.enter();
    });
  }

  async enter(): Promise<void> {
    this.#navigation = this.#router.lastSuccessfulNavigation();
    const time = this.#source.time();
    // Some pages call this, too, when the user returns to the app.
    const readAt = Math.max(time(), this.#begun.get(time) ?? 0);
    const isOutdated = readAt <= this.#state.globalState.latestChangeTime();
    if (isOutdated || shouldRefresh(time, readAt)) await this.load();
  }

  /** Never rejects. */
  readonly load = (): Promise<void> => {
    const [time, requestedAt] = [this.#source.time(), now()];
    this.#navigation = this.#router.lastSuccessfulNavigation();
    this.#begun.set(time, requestedAt);
    const load = this.#latest.run(timed(time, this.#source.read()), (figures) => {
      this.#source.show(figures);
      time.set(requestedAt);
    });
    return load.finally(() => this.#begun.delete(time));
  };

  #isVisible(): boolean {
    return this.#navigation === this.#router.lastSuccessfulNavigation();
  }
}
