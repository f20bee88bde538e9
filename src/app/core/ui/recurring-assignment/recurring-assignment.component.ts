/*
 * Edits one `assignment` object through form rows that appear as they become relevant. Fields that
 * affect others, such as the start date, the repeat type and the end, go through `change` or
 * `changeEndType`, which apply a rule and replace the whole object. Independent fields, such as
 * the weekdays and the frequency, are bound to `entry`, which is built on the same model. The
 * computed values then decide which rows to show, so a new value for one field can add or remove
 * others.
 */
import { Component, computed, input, model } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
import { fields } from '@core/records/fields';
import {
  END_DATE_TYPES,
  type EndType,
  MONTH_DAYS,
  NO_END_DATE_DURATION,
  REPEATS,
  isWeekly,
  repeatUnit,
} from '@core/records/repeat-choices';
import { WeekDaysComponent } from '../controls/week-days.component';
import type { FieldErrors } from '../field/field-errors';
import { FORM } from '../form';
import {
  type RecurringAssignment,
  canRepeat,
  isRepeating,
  withEnd,
  withEndType,
  withStart,
  withType,
} from './recurring-assignment';

/**
 * The form rows to assign a plan to a client: when it starts, how often it repeats, and until when. Create its `errors`
 * with `assignmentErrors`.
 */
@Component({
  selector: 'app-recurring-assignment',
  imports: [FORM, WeekDaysComponent],
  template: `
    <app-field label="Start date" [isShort]="true" [hasError]="errors().has('startDate')">
      <app-date-control
        controlId="start-date"
        [model]="assignment().startDate"
        (modelChange)="change(withStart, $event)"
      />
    </app-field>
    <app-switch-field
      label="Repeat"
      [disabled]="!canRepeat(assignment())"
      [isOn]="isRepeating()"
      (isOnChange)="entry.repeat.set($event)"
    />
    @if (isRepeating()) {
      <app-field label="Repeat type" [isShort]="true" [isSelect]="true">
        <select [ngModel]="assignment().repeat_type" (ngModelChange)="change(withType, $event)">
          @for (type of types; track type.id) {
            <option [value]="type.id">{{ type.title }}</option>
          }
        </select>
      </app-field>
      @if (isWeekly(assignment().repeat_type)) {
        <app-week-days [isRow]="true" [hasError]="errors().has('repeatDays')" [(chosen)]="entry.repeatDays" />
      } @else if (isMonthly()) {
        <app-field label="Repeat on" [isShort]="true" [isSelect]="true">
          <select id="recurring-schedule-repeat-on" [(ngModel)]="entry.repeat_on">
            @for (day of monthDays; track day.id) {
              <option [value]="day.id">{{ day.title }}</option>
            }
          </select>
        </app-field>
      }
      <app-field label="Repeat until" [isShort]="true" [isSelect]="true">
        <select
          id="recurring-schedule-end-date-type"
          [ngModel]="assignment().repeat_end_type"
          (ngModelChange)="changeEndType($event)"
        >
          @for (type of endTypes; track type.id) {
            <option [value]="type.id">{{ type.title }}</option>
          }
        </select>
      </app-field>
      @if (!isEndless()) {
        <app-field class="hanging" [isShort]="true" [hasError]="errors().has('repeatEnd')">
          <app-date-control
            label="Repeat until"
            controlId="recurring-schedule-until-date"
            [min]="assignment().startDate"
            [model]="assignment().repeatEnd"
            (modelChange)="change(withEnd, $event)"
          />
        </app-field>
      }
      @if (hasFrequency()) {
        <app-field label="Frequency" [isShort]="true">
          <app-number-control
            controlId="recurring-schedule-frequency"
            prefix="Every&nbsp; "
            placeholder="1"
            [max]="longest"
            [suffix]="unit()"
            [(model)]="entry.frequency"
          />
        </app-field>
      }
    }
  `,
})
export class RecurringAssignmentForm {
  /**
   * Two-way: each update made here also reaches the parent. The rules return an assignment to put
   * in place of the old one, so don't change its fields in place.
   */
  readonly assignment = model.required<RecurringAssignment>();
  /**
   * The template looks for the keys `startDate`, `repeatDays` and `repeatEnd`.
   */
  readonly errors = input.required<FieldErrors>();

  protected readonly types = REPEATS;
  protected readonly monthDays = MONTH_DAYS;
  protected readonly endTypes = END_DATE_TYPES;
  protected readonly longest = RepeatTypes.LONGEST_TERM;
  /**
   * Has to stand below `assignment`, because class fields are initialised in order.
   */
  protected readonly entry = fields(this.assignment);
  /**
   * Inside the callback, the bare name is the imported function, not this field. It governs all
   * rows below the switch.
   */
  protected readonly isRepeating = computed(() => isRepeating(this.assignment()));
  protected readonly isMonthly = computed(() => this.assignment().repeat_type === RepeatTypes.MONTHLY_TYPE);
  /**
   * Hides the date field below "Repeat until", as an endless series has no last day to enter.
   */
  protected readonly isEndless = computed(() => this.assignment().repeat_end_type === NO_END_DATE_DURATION);
  /**
   * The interval of a fortnightly plan is already in its type, so there is no number to enter.
   */
  protected readonly hasFrequency = computed(
    () => this.assignment().repeat_type !== RepeatTypes.FORTNIGHTLY_TYPE,
  );
  protected readonly unit = computed(() => repeatUnit(this.assignment().repeat_type));

  /**
   * A template can reach only members of its class, so the imported functions are repeated here.
   * The template calls the first two and passes the other three to `change` as rules.
   */
  protected readonly canRepeat = canRepeat;
  protected readonly isWeekly = isWeekly;
  protected readonly withStart = withStart;
  protected readonly withType = withType;
  protected readonly withEnd = withEnd;

  /**
   * Applies a rule to the current assignment. For example, with `withEnd` and "2024-04-01", the
   * rule stores the date and also sets `repeat_end_type` to "custom", so the select above it
   * changes too.
   */
  protected change(
    rule: (assignment: RecurringAssignment, value: string) => RecurringAssignment,
    value: Date | string | null | undefined,
  ): void {
    // A cleared control may send null or undefined. The rules take a string, so they get an empty
    // one instead of the text "null".
    this.assignment.update((assignment) => rule(assignment, String(value ?? '')));
  }

  /**
   * Separate from `change` because `withEndType` takes an `EndType`, not just any string. The
   * options come from `endTypes`, so the select sends one of their ids.
   */
  protected changeEndType(type: EndType): void {
    this.assignment.update((assignment) => withEndType(assignment, type));
  }
}
