import type { Signal } from '@angular/core';
import type { EventModel } from '@app/events/event.model';
import type { EventHead } from './event-head';
import type { NewEvent } from './new-event';

/**
 * What opens the page "event": an event, a time window, or what is known of a new one.
 *
 *   this.navParams.state = { event };                         // with `defaultTab: 'waiting_list'` at its waiting list
 *   this.navParams.state = { date: '2026-03-05' };            // a new one; "2026-03-05 09:00" with `isHourSegment`
 *   void this.nav.navigateForward('/event');
 */
export interface EventPageState extends NewEvent {
  readonly event?: EventModel;
  readonly defaultTab?: string;
  readonly timeslot?: { readonly id?: string };
}

/** A tab with something to add: the page shows the round plus button for it. */
export interface PlusTab {
  canAdd(): boolean;
  add(): unknown;
}

/** The form of a time window, as the page sees it. */
export interface WindowTab {
  readonly head: Signal<EventHead>;
  mayLeave(): Promise<boolean>;
  /** It is on its way to the service, or a question about that is open. */
  isSaving(): boolean;
}
