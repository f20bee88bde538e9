import { Component, computed, input } from '@angular/core';
import type { BlockFrameModel } from '../block-frame.model';
import { getBlockFrameStyle } from './timeslot-marks';

export interface MonthDay {
  /** "yyyy-MM-dd" */
  readonly key: string;
  /** "5 March, Thursday, with events" */
  readonly name: string;
  readonly number: number;
  readonly isWeekend: boolean;
  readonly isToday: boolean;
  /** False for days of the previous or next month, which complete the first and last week. */
  readonly inMonth: boolean;
  readonly hasEvents: boolean;
}

/** A day in the month view. A dot marks events, a ring or fill marks time slots. */
@Component({
  selector: 'app-calendar-month-cell-component',
  template: `
    @let shown = day();
    <span
      class="month_cal_day_inner {{ marks() }}"
      [class.month_cal_weekend]="shown.isWeekend"
      [class.month_cal_other_month]="!shown.inMonth"
      [class.month_cal_today]="shown.isToday"
      [class.month_cal_selected]="isSelected()"
    >
      {{ shown.number }}
      @if (shown.inMonth && shown.hasEvents) {
        <i></i>
      }
    </span>
  `,
  styleUrl: './calendar-month-cell.component.css',
})
export class CalendarMonthCellComponent {
  readonly day = input.required<MonthDay>();
  readonly blockFrames = input<readonly BlockFrameModel[]>();
  readonly isSelected = input(false);
  protected readonly marks = computed(() => getBlockFrameStyle(this.blockFrames()));
}
