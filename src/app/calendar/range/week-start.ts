import { Injectable, computed, inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { SettingService } from '@core/people/setting.service';
import { isExpriedTime, now } from '@core/records/clock';
import { PerUserStore } from '@core/session/per-user-store';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import type { FirstWeekDay } from './period';

/** The first day of the week in calendars, a setting of the business. */
@Injectable({ providedIn: 'root' })
export class WeekStart {
  readonly #settings = inject(SettingService);
  readonly #state = inject(StateService);

  /** The last known setting, so that the calendar can load its events without waiting for the reply. */
  readonly #before = new PerUserStore<boolean>(AppConstants.CALENDAR_SUNDAY_FIRST_KEY);

  readonly isKnown = computed(() => this.#state.of(calendarState).startWeekOnSunday() !== null);
  readonly day = computed((): FirstWeekDay => (this.#state.of(calendarState).startWeekOnSunday() ? 0 : 1));

  /** Time of the last reply. */
  #loadedAt = 0;

  /** Loads the setting, unless that was done in the last five minutes. */
  async load(): Promise<void> {
    const { startWeekOnSunday } = this.#state.of(calendarState);
    if (startWeekOnSunday() !== null && !isExpriedTime(this.#loadedAt, AppConstants.TIME_REFRESH_5MINS))
      return;
    startWeekOnSunday.update((isSunday) => isSunday ?? this.#before.get() ?? null);
    const name = 'start_calendar_week_on_sunday';
    const setting = await this.#settings.getSetting([name]).catch(() => null);
    if (setting) {
      this.#loadedAt = now();
      this.#before.set(Boolean(setting[name]));
    }
    // Default to Monday if it can't be loaded.
    startWeekOnSunday.set(setting ? Boolean(setting[name]) : Boolean(startWeekOnSunday()));
  }

  refresh(): Promise<void> {
    this.#loadedAt = 0;
    return this.load();
  }
}
