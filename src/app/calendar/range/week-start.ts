import { Injectable, computed, inject } from '@angular/core';
import { SettingService } from '@core/people/setting.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import type { FirstWeekDay } from './period';

/** With which day the weeks of the calendars begin, as the business has set it. */
@Injectable({ providedIn: 'root' })
export class WeekStart {
  readonly #settings = inject(SettingService);
  readonly #state = inject(StateService);

  readonly isKnown = computed(() => this.#state.of(calendarState).startWeekOnSunday() !== null);
  readonly day = computed((): FirstWeekDay => (this.#state.of(calendarState).startWeekOnSunday() ? 0 : 1));

  #isGuessed = false;

  /** Asks until there is an answer, once each visit. Without one it is Monday. */
  async load(): Promise<void> {
    const { startWeekOnSunday } = this.#state.of(calendarState);
    if (startWeekOnSunday() !== null && !this.#isGuessed) return;
    const name = 'start_calendar_week_on_sunday';
    const setting = await this.#settings.getSetting([name]).catch(() => null);
    this.#isGuessed = !setting;
    startWeekOnSunday.set(setting ? Boolean(setting[name]) : Boolean(startWeekOnSunday()));
  }
}
