import type { Signal } from '@angular/core';
import type { EventModel } from '@app/events/event.model';
import type { EventHead } from './event-head';
import type { NewEvent } from './new-event';

/**
 * Navigation state of the page "event": an event, a time slot, or values for a new event.
 *
 *   this.navParams.state = { event };                         // `defaultTab: 'waiting_list'` opens the waiting list
 *   this.navParams.state = { date: '2026-03-05' };            // a new event; "2026-03-05 09:00" with `isHourSegment`
 *   void this.nav.navigateForward('/event');
 */
export interface EventPageState extends NewEvent {
  readonly event?: EventModel;
  readonly defaultTab?: string;
  readonly timeslot?: { readonly id?: string };
}

/** A tab with items to add. The page shows a round plus button for it. */
export interface PlusTab {
  canAdd(): boolean;
  add(): unknown;
}

/** What the page needs from the time slot form. */
export interface AvailabilityTab {
  readonly head: Signal<EventHead>;
  mayLeave(): Promise<boolean>;
  /** Whether it is saving or asking a question about that. */
  isSaving(): boolean;
}
