import { signal } from '@angular/core';
import { now } from '@core/records/clock';
import { sessionSlice } from './slice';

export type CalendarMode = 'day' | 'week' | 'month';

/** The rows of each day that a calendar has loaded. A day without rows has an empty list, an unknown day has none. */
export class LoadedDays<T = unknown> {
  readonly days = signal<ReadonlyMap<string, readonly T[]>>(new Map());
  /** The days that show what was, until they have been read again. */
  readonly outdated = signal<ReadonlySet<string>>(new Set());
  /** What the service was asked for them, so that another filter doesn't take them for its own. */
  readonly question = signal('');
  /** Something has been changed since. */
  readonly isForced = signal(true);
  readonly lastestUpdateTime = signal(0);
}

class CalendarState {
  readonly mode = signal<CalendarMode>('week');
  /** The day in focus. It carries the hour that was tapped in the day. */
  readonly currentDate = signal(new Date(now()));
  /** When the user last looked, to tell whether a night has passed since. */
  readonly lastLook = signal(now());
  /** Nothing until the business's setting is known. */
  readonly startWeekOnSunday = signal<boolean | null>(null);

  /** Whose events are shown; an empty list stands for everybody. Nothing until somebody has looked at the calendar. */
  readonly trainerIds = signal<readonly string[]>([]);
  readonly isInit = signal(false);
  /** For whom the user came here to book, until that is done. */
  readonly bookingFor = signal<string | undefined>(undefined);
  readonly categoryIds = signal<readonly string[]>([]);
  readonly locationIds = signal<readonly string[]>([]);
  readonly clientIds = signal<readonly string[]>([]);
  readonly rememberOtherFilter = signal(false);

  readonly events = new LoadedDays();
  /** The hours in which trainers are there, or are not. */
  readonly blockFrames = new LoadedDays();
  readonly forceEventUpdate = this.events.isForced;
  readonly forceBlockFrameUpdate = this.blockFrames.isForced;
}

export const calendarState = sessionSlice(() => new CalendarState(), {
  events: ({ events }) => events.isForced.set(true),
});
