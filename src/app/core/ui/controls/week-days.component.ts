/*
 * Draws a checkbox for each entry of `RepeatTypes.WEEK_COLS` and keeps the keys of the ticked ones
 * in `chosen`. A change of a box calls `set`, which replaces the array in the model; the parent
 * receives it through the two-way binding, and the boxes are drawn from it again. The label names
 * the group for screen readers even when `isRow` is off and no heading is shown.
 */
import { Component, input, model } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';

/**
 * Checkboxes for the days of the week, from "1" for Monday to "7". Use `isRow` to show them as a row of a form, with
 * their label.
 */
@Component({
  selector: 'app-week-days',
  template: `
    @if (isRow()) {
      <h2 aria-hidden="true">{{ label() }}</h2>
    }
    @for (day of days; track day.key) {
      <label>
        {{ day.title }}
        <input
          #box
          type="checkbox"
          [attr.aria-label]="day.name"
          [checked]="chosen().includes(day.key)"
          [disabled]="disabled()"
          (change)="set(day.key, box.checked)"
        />
      </label>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      padding: 4px 8px 14px;
    }

    h2 {
      flex: 1 0 100%;
      box-sizing: border-box;
      margin: 0;
      padding: 11px 8px 8px;
      font: 400 16px/22px var(--ion-font-family);
    }

    :host(.wrong) h2 {
      color: var(--danger);
    }

    :host(.lined)::after {
      position: absolute;
      right: 0;
      bottom: 0;
      left: var(--side);
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    label {
      display: flex;
      /* One seventh of the width. Large text wraps to a second line. */
      flex: 1 0 14%;
      flex-direction: column;
      align-items: center;
      gap: 8px;
      box-sizing: border-box;
      min-width: max-content;
      max-width: 25%;
      padding: 4px 3px;
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
      cursor: pointer;
    }

    label:has(:checked) {
      color: var(--text);
    }

    input[type='checkbox'] {
      width: 34px;
      height: 34px;
      border-radius: 50%;
      background-size: 20px;
    }
  `,
  host: {
    role: 'group',
    '[attr.aria-label]': 'label()',
    '[class.lined]': 'isRow()',
    '[class.wrong]': 'hasError()',
  },
})
export class WeekDaysComponent {
  readonly chosen = model<readonly string[]>([]);
  readonly label = input('Repeat on');
  readonly isRow = input(false);
  readonly hasError = input(false);
  readonly disabled = input(false);
  /**
   * `Object.entries` returns integer-like keys in ascending order, so the days appear from "1" on,
   * however the constant is written. `name` becomes the `aria-label` of the box, in place of the
   * visible title.
   */
  protected readonly days = Object.entries(RepeatTypes.WEEK_COLS).map(([key, title]) => ({
    key,
    title,
    name: RepeatTypes.WEEK_COLS_LONG[key],
  }));

  protected set(day: string, isOn: boolean): void {
    // Removing the day first prevents duplicates if it is already chosen. Sorting as text is
    // enough for one-digit keys: adding "3" to "1" and "5" gives "1", "3", "5". The old array may
    // belong to the parent, so it is copied, not changed.
    this.chosen.update((chosen) =>
      [...chosen.filter((other) => other !== day), ...(isOn ? [day] : [])].sort(),
    );
  }
}
