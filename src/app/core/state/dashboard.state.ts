import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';
import type { ReminderModel } from '@app/calendar/dashboard-reminders/reminder.model';
import type { BusinessReport, PaymentMonths } from '@app/calendar/dashboard-summary/business-report';
import type { EventModel } from '@app/events/event.model';
import { ListState } from './slice';

export class AvailableClassesState extends ListState {
  readonly currentEvents = signal<readonly unknown[]>([]);
  readonly events = signal<readonly unknown[]>([]);
  readonly trainerIds = signal<readonly string[]>([]);
  readonly weekSub = new Subject<unknown>();
  readonly weeKEventsGroupDate = signal<Readonly<Record<string, readonly unknown[]>>>({});
  readonly currentDate = signal(new Date(now()));
  readonly lastestUpdateListTime = signal(0);
  readonly lastestUpdateCalendarTime = signal(0);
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
  readonly booking = new ListState();
  readonly availableClasses = new AvailableClassesState();
  readonly summary = new DashboardSummaryState();
  /** What a client was booking when they left for the store, as its page will need it again. */
  readonly bookingInfo = signal<object | null>(null);
  readonly isShowMyBookingFab = signal(true);
}
