import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronBackOutline, chevronForwardOutline } from 'ionicons/icons';
import { format } from '@core/records/days';
import type { CalendarMode } from '@core/state/calendar.state';
import { type FirstWeekDay, daysIn, monthOf, periodOf, periodTitle, stepBy } from '../range/period';
import { currentDay } from '../range/today';

addIcons({ chevronBackOutline, chevronForwardOutline });

/**
 * The period shown in a calendar, with buttons for the previous and next one. Put it into a header's `slot="below"`.
 * For a month it also shows the weekday names, for a week the days, which can be tapped.
 */
@Component({
  selector: 'app-period-bar',
  imports: [IonIcon],
  template: `
    <div class="period">
      <button type="button" aria-label="Previous" [disabled]="isFirst()" (click)="step(-1)">
        <ion-icon name="chevron-back-outline" />
      </button>
      <h2 aria-live="polite">{{ title() }}</h2>
      <button type="button" aria-label="Next" (click)="step(1)">
        <ion-icon name="chevron-forward-outline" />
      </button>
    </div>
    @if (mode() === 'week') {
      <div class="days">
        @for (day of days(); track $index) {
          <button
            type="button"
            [attr.aria-current]="day.isToday ? 'date' : null"
            [attr.aria-pressed]="chosen() ? day.key === chosen() : null"
            [disabled]="day.key < first()"
            (click)="choose.emit(day.key)"
          >
            {{ day.name }}<span>{{ day.number }}</span>
          </button>
        }
      </div>
    } @else if (mode() === 'month') {
      <div class="days">
        @for (day of days(); track $index) {
          <div>{{ day.name }}</div>
        }
      </div>
    }
  `,
  styleUrl: './period-bar.component.css',
})
export class PeriodBarComponent {
  readonly mode = input.required<CalendarMode>();
  readonly date = input.required<Date>();
  readonly weekStartsOn = input<FirstWeekDay>(1);
  /** The selected day, to which new bookings are added. */
  readonly chosen = input('');
  /** The first selectable day, or "" to allow all. */
  readonly first = input('');
  /** Emits the new date after a tap on an arrow. */
  readonly dateChange = output<Date>();
  /** The day of the week that was tapped, "yyyy-MM-dd". */
  readonly choose = output<string>();

  readonly #today = currentDay();
  protected readonly title = computed(() => periodTitle(this.mode(), this.date(), this.weekStartsOn()));
  protected readonly isFirst = computed(() => {
    const [mode, before] = [this.mode(), stepBy(this.mode(), this.date(), -1)];
    const { to } = mode === 'month' ? monthOf(before) : periodOf(mode, before, this.weekStartsOn());
    return to < this.first();
  });
  protected readonly days = computed(() => {
    const today = this.#today();
    return daysIn(periodOf('week', this.date(), this.weekStartsOn())).map((key) => ({
      key,
      name: format('EEE', key),
      number: key.slice(8),
      isToday: key === today,
    }));
  });

  protected step(count: number): void {
    this.dateChange.emit(stepBy(this.mode(), this.date(), count));
  }
}
