/*
 * Combines a number control, an optional choice of period and a switch in one form row. The number
 * and the switch share the `count` model: the switch writes -1 or 0 to it, and `hasNoLimit` is
 * computed from it to set the switch and to remove the number control while there is no limit. The
 * period is a separate model that the switch doesn't touch.
 */
import { Component, computed, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from 'ionicons/icons';
import type { RepeatPeriod } from '@core/constants/repeat-types';
import { isUnlimited } from '@core/records/numbers';
import { NumberControl } from '../controls/number-control.component';
import { FieldComponent } from './field.component';

addIcons({ chevronExpand });

/**
 * Lies below the number control's minimum of 0. `isUnlimited` has to recognise this value, or
 * turning the switch on would not hide the number.
 */
const UNLIMITED = -1;

/**
 * A form row for a number that can be unlimited, which is stored as -1. When "Unlimited" is turned off, the number is
 * 0. With `periods`, the user also chooses a period, as in "3 per week".
 */
@Component({
  selector: 'app-limit-field',
  imports: [FieldComponent, FormsModule, IonIcon, NumberControl],
  template: `
    <app-field
      [label]="label()"
      [isShort]="!periods().length"
      [isRequired]="isRequired()"
      [hasError]="hasError()"
    >
      <span class="line" [class.wide]="periods().length">
        <span class="number">
          @if (!hasNoLimit()) {
            <app-number-control [label]="label()" [min]="0" [(model)]="count" />
          }
          @if (periods().length) {
            per
            <select [attr.aria-label]="label() + ' per'" [(ngModel)]="period">
              @for (choice of periods(); track choice.id) {
                <option [value]="choice.id">{{ choice.periodTitle }}</option>
              }
            </select>
            <ion-icon name="chevron-expand" />
          }
        </span>
        <span class="word" aria-hidden="true" (click)="box.click(); $event.preventDefault()">Unlimited</span>
        <input
          #box
          type="checkbox"
          class="switch"
          role="switch"
          [attr.aria-label]="'Unlimited ' + label()"
          [checked]="hasNoLimit()"
          (change)="count.set(box.checked ? unlimited : 0)"
        />
      </span>
    </app-field>
  `,
  styles: `
    .line {
      display: flex;
      flex: 1;
      gap: 8px;
      align-items: center;
      justify-content: flex-end;
    }

    /* First in the HTML, as the label belongs to the first control. Shown last, so that it never moves the switch. */
    .number {
      display: flex;
      order: 1;
      align-items: center;
      justify-content: flex-end;
      gap: 6px;
      min-width: 40px;
      color: var(--text-2);
    }

    /* With large text, the choice of a period needs the whole line. */
    .wide {
      flex-wrap: wrap;
    }

    .wide .number {
      flex: 1 0 auto;
      order: 0;
      justify-content: flex-start;
      margin-block: -2px;
    }

    app-number-control {
      flex: none;
      color: var(--text);
    }

    select {
      color: var(--text);
    }

    ion-icon {
      margin-left: -4px;
      color: var(--icon);
      font-size: 18px;
    }

    .word {
      padding: 10px 8px;
      margin: -10px -8px;
      color: var(--text-2);
      font-size: 14px;
    }

    .wide .switch {
      margin-block: -6px -2px;
    }
  `,
})
export class LimitFieldComponent {
  /**
   * Also names the controls for screen readers: "Visits" gives "Unlimited Visits" for the switch
   * and "Visits per" for the period.
   */
  readonly label = input('');
  /**
   * The last number isn't remembered: 5 becomes -1 when the switch is turned on, and 0 when it is
   * turned off again.
   */
  readonly count = model<number | string | null | undefined>(0);
  /**
   * If empty, there is no choice of period and the row uses the short layout. Otherwise the choice
   * stays visible even when the number is unlimited.
   */
  readonly periods = input<readonly RepeatPeriod[]>([]);
  /**
   * The `id` of the chosen period, not its title.
   */
  readonly period = model<string | null | undefined>();
  readonly isRequired = input(false);
  readonly hasError = input(false);
  /**
   * Templates can only read members of the class, not constants of the module.
   */
  protected readonly unlimited = UNLIMITED;
  /**
   * Derived instead of stored, so the switch also follows a `count` that the parent sets.
   */
  protected readonly hasNoLimit = computed(() => isUnlimited(this.count()));
}
