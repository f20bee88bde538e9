import { signal } from '@angular/core';
import { now } from '@core/records/clock';
import { LoadedDays } from '@core/state/calendar.state';
import { ListState, markStale, sessionSlice } from '@core/state/slice';
import type { EventModel } from '@app/events/event.model';

export type BookingType = 'class_booking' | 'multi_class_booking' | 'session_booking';

/** A client who is booking something visits the store to buy what it needs. */
export interface StoreVisit {
  readonly bookingType: BookingType;
  /** "yyyy-MM-dd", with or without a time: purchases must be valid on that day. */
  readonly date?: string;
  /** The only packages and memberships that the event accepts, if it is restricted. */
  readonly allowPackageIds?: readonly string[];
  readonly allowMembershipIds?: readonly string[];
  readonly isOnlyPackageMembershipBooking?: boolean;
}

export type ClassesMode = 'list' | 'week' | 'month';

/**
 * The classes that a client can book, as a list and in a calendar. Each loads, fails and becomes stale
 * independently.
 */
class AvailableClassesState extends ListState<EventModel> {
  readonly mode = signal<ClassesMode>('list');
  readonly currentDate = signal(new Date(now()));
  readonly events = new LoadedDays<EventModel>();
}

/** A client's bookings, and the events to choose from. */
class BookingsState {
  readonly activeTab = signal<'upcoming' | 'past'>('upcoming');
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly classes = new AvailableClassesState();
  /** The state of the booking page while the client is in the store. */
  readonly parked = signal<object | null>(null);
  /** The purpose of the current visit to the store. */
  readonly storeVisit = signal<StoreVisit | null>(null);
}

export const bookingsState = sessionSlice(() => new BookingsState(), {
  events: ({ upcoming, past, classes }) => {
    markStale(upcoming, past, classes);
    classes.events.isForced.set(true);
  },
});
