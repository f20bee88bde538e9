import { Injectable, computed, inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { SettingService } from '@core/people/setting.service';
import { isExpriedTime, now } from '@core/records/clock';
import { PerUserStore } from '@core/session/per-user-store';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import type { FirstWeekDay } from './period';

/** With which day the weeks of the calendars begin, as the business has set it. */
@Injectable({ providedIn: 'root' })
export class WeekStart {
  readonly #settings = inject(SettingService);
  readonly #state = inject(StateService);

  /** What it was the last time: the calendar's first question needn't wait for the answer. */
  readonly #before = new PerUserStore<boolean>(AppConstants.CALENDAR_SUNDAY_FIRST_KEY);

  readonly isKnown = computed(() => this.#state.of(calendarState).startWeekOnSunday() !== null);
  readonly day = computed((): FirstWeekDay => (this.#state.of(calendarState).startWeekOnSunday() ? 0 : 1));

  /** When the business last said so. */
  #answered = 0;

  /** Asks until there is an answer, and again when that is minutes old: it may be changed on another phone. */
  async load(): Promise<void> {
    const { startWeekOnSunday } = this.#state.of(calendarState);
    if (startWeekOnSunday() !== null && !isExpriedTime(this.#answered, AppConstants.TIME_REFRESH_5MINS))
      return;
    startWeekOnSunday.update((isSunday) => isSunday ?? this.#before.get() ?? null);
    const name = 'start_calendar_week_on_sunday';
    const setting = await this.#settings.getSetting([name]).catch(() => null);
    if (setting) {
      this.#answered = now();
      this.#before.set(Boolean(setting[name]));
    }
    // Without an answer it is Monday.
    startWeekOnSunday.set(setting ? Boolean(setting[name]) : Boolean(startWeekOnSunday()));
  }

  refresh(): Promise<void> {
    this.#answered = 0;
    return this.load();
  }
}
