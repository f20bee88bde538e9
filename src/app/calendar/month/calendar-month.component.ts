/*
 * Lays out a month as a grid of day buttons, filled up to full weeks, and emits the day that is
 * tapped. The date input determines both the month and the pressed day; it isn't changed here, so
 * the parent has to feed the choice back. Days are "yyyy-MM-dd" strings throughout, which sort
 * like dates and serve as keys into the maps of events and time slots.
 */
import { Component, computed, input, output } from '@angular/core';
import { isWeekend } from 'date-fns';
import { format, parse, toDay } from '@core/records/days';
import type { BlockFrameModel } from '../block-frame.model';
import { type FirstWeekDay, daysIn, periodOf } from '../range/period';
import { currentDay } from '../range/today';
import { CalendarMonthCellComponent, type MonthDay } from './calendar-month-cell.component';

/** A month in full weeks. The weekday names are in the period bar above. */
@Component({
  selector: 'app-calendar-month',
  imports: [CalendarMonthCellComponent],
  template: `
    @for (day of days(); track $index) {
      <button
        type="button"
        [class.outside]="first() && !day.inMonth"
        [class.over]="days()[$index - ($index % 7) + 6].key < first()"
        [disabled]="day.key < first()"
        [attr.aria-label]="nameOf(day)"
        [attr.aria-pressed]="day.key === chosen()"
        (click)="choose.emit(day.key)"
      >
        <app-calendar-month-cell-component
          [day]="day"
          [blockFrames]="day.inMonth ? blockFrames().get(day.key) : undefined"
          [isSelected]="day.key === chosen()"
        />
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(7, minmax(0, 1fr));
      padding: 6px 8px 0;
    }

    button {
      min-height: 44px;
    }

    button:disabled {
      color: var(--text-2);
      opacity: 0.6;
      cursor: default;
    }

    /* Past weeks can't be tapped, so they can be smaller. */
    .over {
      min-height: 26px;
    }

    .over app-calendar-month-cell-component {
      display: block;
      margin-block: -4px;
    }

    .outside {
      visibility: hidden;
    }
  `,
})
export class CalendarMonthComponent {
  readonly date = input.required<Date>();
  readonly weekStartsOn = input<FirstWeekDay>(1);
  /** By day. */
  readonly events = input.required<ReadonlyMap<string, readonly unknown[]>>();
  /**
   * Looked up only for days of the shown month; the template passes undefined for the others.
   */
  readonly blockFrames = input<ReadonlyMap<string, readonly BlockFrameModel[]>>(new Map());
  /** The first selectable day, or "" to allow all. If set, days of other months are hidden. */
  readonly first = input('');
  /** The day that was tapped, "yyyy-MM-dd". */
  readonly choose = output<string>();

  /** For screen readers, mentions blocked time slots, which are only shown by colour. */
  protected nameOf({ key, name, inMonth }: MonthDay): string {
    // Available slots are left out. One blocked slot for the whole day makes the day
    // "unavailable", while blocked slots for parts of it give "5 March, Thursday, partly
    // unavailable".
    const blocked = this.blockFrames()
      .get(key)
      ?.filter(({ is_blocked }) => is_blocked);
    if (!inMonth || !blocked?.length) return name;
    return `${name}, ${blocked.some(({ wholeday }) => wholeday) ? '' : 'partly '}unavailable`;
  }

  readonly #today = currentDay();
  protected readonly chosen = computed(() => toDay(this.date()));
  /**
   * Kept apart from `chosen` so that tapping another day of the same month leaves it unchanged,
   * for example "2026-03", and the days aren't rebuilt.
   */
  readonly #month = computed(() => this.chosen().slice(0, 7));
  protected readonly days = computed((): readonly MonthDay[] => {
    const today = this.#today();
    // Starts from the first of the month, which exists in each month, and not from the chosen day.
    return daysIn(periodOf('month', parse(`${this.#month()}-01`), this.weekStartsOn())).map((key) => {
      // Days before `first` never count as having events, in the dot or in the spoken name. An
      // empty `first` sorts before every key and so excludes nothing.
      const hasEvents = key >= this.first() && Boolean(this.events().get(key)?.length);
      return {
        key,
        name: format('d MMMM, EEEE', key) + (hasEvents ? ', with events' : ''),
        number: Number(key.slice(8)),
        isWeekend: isWeekend(parse(key)),
        isToday: key === today,
        inMonth: key.startsWith(this.#month()),
        hasEvents,
      };
    });
  });
}
