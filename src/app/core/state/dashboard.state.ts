import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';
import type { ReminderModel } from '@app/calendar/dashboard-reminders/reminder.model';
import type { BusinessReport, PaymentMonths } from '@app/calendar/dashboard-summary/business-report';
import type { EventModel } from '@app/events/event.model';
import { LoadedDays } from './calendar.state';
import { ListState } from './slice';

/** The classes that a client can book, as a list and as a calendar: each loads, fails and grows old by itself. */
export class AvailableClassesState extends ListState<EventModel> {
  readonly mode = signal<ClassesMode>('list');
  readonly currentDate = signal(new Date(now()));
  readonly events = new LoadedDays<EventModel>();
}

export type ClassesMode = 'list' | 'week' | 'month';

/** What a client has booked and is still to come. What is over stands in `past`. */
export class BookingState extends ListState<EventModel> {
  readonly activeTab = signal<'upcoming' | 'past'>('upcoming');
}

export class DashboardSummaryState {
  /** Nothing until they were loaded. */
  readonly report = signal<BusinessReport | null>(null);
  readonly chart = signal<PaymentMonths | null>(null);
  readonly lastestReportUpdateTime = signal(0);
  readonly lastestChartUpdateTime = signal(0);
  readonly lastestStoreUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

export class DashboardState {
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly reminders = new ListState<ReminderModel>();
  readonly booking = new BookingState();
  readonly availableClasses = new AvailableClassesState();
  readonly summary = new DashboardSummaryState();
  /** What a client was booking when they left for the store, as its page will need it again. */
  readonly bookingInfo = signal<object | null>(null);
}
