/*
 * Gathers the dashboard's event lists, reminders and summary figures in one object of separate
 * signals and lists, created by the factory given to `sessionSlice`.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { ListState, markStale, sessionSlice } from '@core/state/slice';
import type { EventModel } from '@app/events/event.model';
import type { ReminderModel } from './dashboard-reminders/reminder.model';
import type { BusinessReport, PaymentMonths } from './dashboard-summary/business-report';

class DashboardSummaryState {
  /** Null until loaded. */
  readonly report = signal<BusinessReport | null>(null);
  readonly chart = signal<PaymentMonths | null>(null);
  /**
   * The update times start at 0, which is earlier than the time of any real load.
   */
  readonly lastestReportUpdateTime = signal(0);
  readonly lastestChartUpdateTime = signal(0);
  readonly lastestStoreUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

class DashboardState {
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly reminders = new ListState<ReminderModel>();
  readonly summary = new DashboardSummaryState();
}

/**
 * The `events` handler marks both event lists stale together, and leaves reminders and the summary
 * as they are.
 */
export const dashboardState = sessionSlice(() => new DashboardState(), {
  events: ({ upcoming, past }) => markStale(upcoming, past),
});
