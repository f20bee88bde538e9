import { signal } from '@angular/core';
import { now } from '@core/records/clock';
import { LoadedDays } from '@core/state/calendar.state';
import { ListState, markStale, sessionSlice } from '@core/state/slice';
import type { EventModel } from '@app/events/event.model';

export type BookingType = 'class_booking' | 'multi_class_booking' | 'session_booking';

/** What the store offers for an event. */
export interface StoreLimits {
  /** "yyyy-MM-dd", or with its time: what is bought has to pay for something on that day. */
  readonly date?: string;
  /** These alone, where it takes no other packages and memberships. */
  readonly allowPackageIds?: readonly string[];
  readonly allowMembershipIds?: readonly string[];
  readonly isOnlyPackageMembershipBooking?: boolean;
}

/** A client who was booking something has gone to buy what it takes. */
export interface StoreVisit extends StoreLimits {
  readonly bookingType: BookingType;
}

export type ClassesMode = 'list' | 'week' | 'month';

/** The classes that a client can book, as a list and as a calendar: each loads, fails and grows old by itself. */
class AvailableClassesState extends ListState<EventModel> {
  readonly mode = signal<ClassesMode>('list');
  readonly currentDate = signal(new Date(now()));
  readonly events = new LoadedDays<EventModel>();
}

/** What a client has booked, and can book. */
class BookingsState {
  readonly activeTab = signal<'upcoming' | 'past'>('upcoming');
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly classes = new AvailableClassesState();
  /** What they were booking when they left for the store, as its page will need it again. */
  readonly parked = signal<object | null>(null);
  /** With what they left. */
  readonly storeVisit = signal<StoreVisit | null>(null);
}

export const bookingsState = sessionSlice(() => new BookingsState(), {
  events: ({ upcoming, past, classes }) => {
    markStale(upcoming, past, classes);
    classes.events.isForced.set(true);
  },
});
