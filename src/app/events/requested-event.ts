import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AuthenticationService } from '@core/session/authentication.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventModel } from './event.model';

/** The service only returns events of the account that is open. */
export const EVENT_NOT_IN_ACCOUNT =
  "This event isn't in this account. It may be in another of your accounts, or it may no longer exist";

/** How a page finds an event. `isWanted` returns whether the user is still waiting for it there. */
type Find = (id: string, isWanted: () => boolean) => Promise<EventModel | null | undefined>;

/**
 * For pages that open when a notification is tapped: finds the event of the notification and opens it. Create
 * this in a field, and call `enter` on each arrival.
 */
export class RequestedEvent {
  readonly #authentication = inject(AuthenticationService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  /** The event requested last, until it opens. */
  #wanted?: string;

  constructor(
    /** The address of the event's page. */
    private readonly address: string,
    private readonly isOnTop: () => boolean,
    private readonly find: Find,
  ) {
    // If the page is already open, a tapped notification doesn't navigate to it.
    inject(StateService)
      .triggerState.pipe(takeUntilDestroyed())
      .subscribe((notification) => {
        if (notification?.eventId && isOnTop()) void this.#open(notification.eventId);
      });
  }

  /** Returns null if the user hasn't come for a particular event. */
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
      if (!event || !isWanted()) return;
      this.#navParams.state = { event };
      await this.#nav.navigateForward(this.address);
    } finally {
      if (this.#wanted === id) this.#wanted = undefined;
      // The request is done even if this failed, unless the user has to sign in first.
      if (!this.#authentication.hasEnded() && this.#navParams.state?.['eventId'] === id)
        this.#navParams.state = null;
    }
  }
}
