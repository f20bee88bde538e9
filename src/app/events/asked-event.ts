import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AuthenticationService } from '@core/session/authentication.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventModel } from './event.model';

/** The service tells only of the events of the account that is open. */
export const NOT_HERE =
  'This event is not in this account. It may be in another one of yours, or no longer there';

/** How a page finds an event. `isWanted` tells whether the user still waits for it there. */
type Find = (id: string, isWanted: () => boolean) => Promise<EventModel | null | undefined>;

/**
 * For a page to which a tapped notification leads: finds the event that it is about, and opens it. Make it in a field, and call
 * `enter` at each arrival.
 */
export class AskedEvent {
  readonly #authentication = inject(AuthenticationService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  /** What was asked for last, until it opens. */
  #wanted?: string;

  constructor(
    /** The page of an event. */
    private readonly address: string,
    private readonly isOnTop: () => boolean,
    private readonly find: Find,
  ) {
    // While the page is open, no navigation leads to it.
    inject(StateService)
      .triggerState.pipe(takeUntilDestroyed())
      .subscribe((told) => {
        if (told?.eventId && isOnTop()) void this.#open(told.eventId);
      });
  }

  /** Gives nothing back when the user comes without one. */
  enter(): Promise<void> | null {
    const id = this.#navParams.state?.['eventId'];
    return id ? this.#open(String(id)) : null;
  }

  async #open(id: string): Promise<void> {
    if (this.#wanted === id) return;
    this.#wanted = id;
    const isWanted = () => this.#wanted === id && this.isOnTop();
    try {
      const event = await this.find(id, isWanted);
      if (!isWanted()) return;
      if (!event) return;
      this.#navParams.state = { event };
      await this.#nav.navigateForward(this.address);
    } finally {
      if (this.#wanted === id) this.#wanted = undefined;
      // What was handed over is done with, whatever came of it, unless the user has to sign in first.
      if (!this.#authentication.hasEnded() && this.#navParams.state?.['eventId'] === id)
        this.#navParams.state = null;
    }
  }
}
