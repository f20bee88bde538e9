import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';

export class CalendarState {
  readonly currentEvents = signal<readonly unknown[]>([]);
  readonly weeKEventsGroupDate = signal<Readonly<Record<string, readonly unknown[]>>>({});
  /** Whose events are shown; an empty list stands for everybody. */
  readonly trainerIds = signal<readonly string[]>([]);
  readonly categoryIds = signal<readonly string[]>([]);
  readonly locationIds = signal<readonly string[]>([]);
  readonly clientIds = signal<readonly string[]>([]);
  readonly currentDate = signal(new Date(now()));
  readonly forceEventUpdate = signal(true);
  readonly forceBlockFrameUpdate = signal(false);
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_10MINS);
}
