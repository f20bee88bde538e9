/*
 * Shows a month and the times of the chosen day, and reports the client's choices through outputs
 * without changing the session itself. The parent is expected to pass the new session back in,
 * from which the date and the state of each time are computed again. The times come from a shared
 * SessionTimes object, which does the loading.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { isPast, parse, toDay } from '@core/records/days';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { PlainDirective } from '@core/pipes/plain.directive';
import { CalendarMonthComponent } from '@app/calendar/month/calendar-month.component';
import { PeriodBarComponent } from '@app/calendar/period-bar/period-bar.component';
import { WeekStart } from '@app/calendar/range/week-start';
import { type DaySlot, type SessionBookingModel, canStart } from './session-booking';
import type { SessionTimes } from './session-times';

/** Lets the client choose the day of a session in a month, and then a time. */
@Component({
  selector: 'app-session-times',
  imports: [CalendarMonthComponent, PeriodBarComponent, PlainDirective, RetryComponent],
  templateUrl: './session-times.component.html',
  styleUrl: './session-times.component.css',
})
export class SessionTimesComponent {
  readonly #weekStart = inject(WeekStart);

  readonly session = input.required<SessionBookingModel>();
  readonly times = input.required<SessionTimes>();
  readonly today = input.required<string>();
  readonly day = output<string>();
  readonly chooseTime = output<string>();
  /** Books another session at a time when the client already has one. */
  readonly bookMore = output<DaySlot>();

  protected readonly date = computed(() => parse(this.session().date));
  protected readonly weekStartsOn = this.#weekStart.day;
  protected readonly isWeekKnown = this.#weekStart.isKnown;
  protected readonly noEvents = new Map<string, readonly unknown[]>();
  protected readonly skeleton = Array.from({ length: 24 });
  /**
   * A time the client has booked stays visible even if it is no longer offered; other times need
   * to be on offer.
   */
  protected readonly slots = computed(() =>
    this.times()
      .list.rows()
      .filter(({ booked, isOffered }) => booked ?? isOffered),
  );

  /**
   * Choosing the current day again emits nothing.
   */
  protected chooseDay(date: string): void {
    if (date !== this.session().date) this.day.emit(date);
  }

  /**
   * A month may be given by a day that is already over, such as 1 March on the 10th; today is
   * chosen then.
   */
  protected showMonth(date: Date): void {
    this.chooseDay(isPast(date) ? this.today() : toDay(date));
  }

  /**
   * Depends on the session's duration, so a listed time can become disabled without a reload: a
   * limit of 3600 seconds allows 60 minutes but not 90.
   */
  protected isDisabled(slot: DaySlot): boolean {
    return !canStart(slot, this.session());
  }
}
