import { type WritableSignal, effect, inject, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { LatestLoad } from './latest-load';
import { shouldRefresh, timed } from './look-again';

interface Source<T> {
  /** What the user reads when they can't be loaded: "summary". */
  readonly name: string;
  /** When they were asked for last; asked each time, since a session end replaces the slices. */
  readonly time: () => WritableSignal<number>;
  readonly read: () => Promise<T>;
  readonly show: (figures: T) => void;
}

/**
 * One part of a page that counts things. It arrives, fails and is tried again by itself (`app-retry`), and until then what
 * was there stays. It is asked for again at a later visit, once the user has changed anything, and while it is in sight after a
 * change that was refused or never answered. The newest load wins. Make it in a field, and call `enter` at each arrival.
 */
export class Figures<T> {
  readonly #state = inject(StateService);
  readonly #router = inject(Router);
  readonly #source: Source<T>;
  readonly #latest = new LatestLoad();
  readonly name: string;
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;
  /** Where the user was when they were asked for. */
  #asked?: Navigation | null;

  constructor(source: Source<T>) {
    this.#source = source;
    this.name = source.name;
    effect(() => {
      const doubt = this.#state.globalState.lastestRefusalTime();
      untracked(() => {
        const isInSight = this.#asked === this.#router.lastSuccessfulNavigation();
        if (isInSight && !this.hasFailed() && doubt > source.time()()) void this.load();
      });
    });
  }

  async enter(): Promise<void> {
    const time = this.#source.time()();
    const isOutdated = time <= this.#state.globalState.lastestChangeTime();
    if (isOutdated || shouldRefresh(this.#source.time(), time)) await this.load();
  }

  /** It never rejects. */
  readonly load = (): Promise<void> => {
    const [time, asked] = [this.#source.time(), now()];
    this.#asked = this.#router.lastSuccessfulNavigation();
    return this.#latest.run(timed(time, this.#source.read()), (figures) => {
      this.#source.show(figures);
      time.set(asked);
    });
  };
}
