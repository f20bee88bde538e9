import { signal } from '@angular/core';
import { now } from '@core/records/clock';
import { sessionSlice } from './slice';

export type CalendarMode = 'day' | 'week' | 'month';

/**
 * The loaded events of each day. A day without events has an empty list, and a day that isn't loaded has no
 * entry.
 */
export class LoadedDays<T = unknown> {
  readonly days = signal<ReadonlyMap<string, readonly T[]>>(new Map());
  /** Days that still show old events until they have reloaded. */
  readonly outdated = signal<ReadonlySet<string>>(new Set());
  /** Identifies the filters that these events were loaded with, so that other filters load their own. */
  readonly filterKey = signal('');
  /** Something has changed, so all days must reload. */
  readonly isForced = signal(true);
  readonly lastestUpdateTime = signal(0);
}

class CalendarState {
  readonly mode = signal<CalendarMode>('week');
  /** The selected day. It includes the hour that was tapped in the day view. */
  readonly currentDate = signal(new Date(now()));
  /** When the user last opened the calendar, to tell whether a new day has started since. */
  readonly lastLook = signal(now());
  /** Null until the business's setting has loaded. */
  readonly startWeekOnSunday = signal<boolean | null>(null);

  /** The trainers whose events are shown. Empty for all, and before the calendar is first opened. */
  readonly trainerIds = signal<readonly string[]>([]);
  readonly isInit = signal(false);
  readonly categoryIds = signal<readonly string[]>([]);
  readonly locationIds = signal<readonly string[]>([]);
  readonly clientIds = signal<readonly string[]>([]);
  readonly rememberOtherFilter = signal(false);

  readonly events = new LoadedDays();
  /** Hours blocked or marked as available by trainers. */
  readonly blockFrames = new LoadedDays();
  readonly forceEventUpdate = this.events.isForced;
  readonly forceBlockFrameUpdate = this.blockFrames.isForced;
}

export const calendarState = sessionSlice(() => new CalendarState(), {
  events: ({ events }) => events.isForced.set(true),
});
