import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';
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
  readonly lastestReportUpdateTime = signal(0);
  readonly lastestChartUpdateTime = signal(0);
  readonly lastestStoreUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

/** The booking that a client is putting together. */
export class BookingInfoState {
  readonly event = signal<unknown>(null);
  readonly permission = signal<unknown>(null);
  readonly date = signal<string | null>(null);
  readonly session = signal<unknown>(null);
  readonly sessionTemplate = signal<unknown>(null);
  readonly timeSlots = signal<readonly unknown[]>([]);
  readonly bookingItems = signal<readonly unknown[]>([]);
}

export class DashboardState {
  readonly upcoming = new ListState();
  readonly past = new ListState();
  readonly reminders = new ListState();
  readonly booking = new ListState();
  readonly availableClasses = new AvailableClassesState();
  readonly summary = new DashboardSummaryState();
  readonly bookingInfo = new BookingInfoState();
  readonly isShowMyBookingFab = signal(true);
}
