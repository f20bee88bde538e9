/*
 * Edits the rule for the start day of memberships. The switch reveals the types of start date, and
 * the picked type decides which control follows: a weekday, a day of the month, a fixed date or a
 * number of days after purchase. Each control writes to its own signal in the shared form data, so
 * switching between types keeps what was entered for the others. The parent page does the saving.
 */
import { Component, computed, input } from '@angular/core';
import { getDaysInMonth, getDaysInYear } from 'date-fns';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { FORM } from '@core/ui/form';
import { AreaSection } from './area-section';
import { type AreaChoice, StartRule, startRules } from './client-area-form';
import { MapFieldComponent } from './map-field.component';

/** The days up to `last`, or up to the chosen one, which a shorter month or year doesn't have. */
const daysTo = (last: number, chosen: string): readonly AreaChoice[] =>
  Array.from({ length: Math.max(last, Number(chosen) || 0) }, (_, index) => ({
    id: String(index + 1),
    name: String(index + 1),
  }));

/** The day on which memberships bought online start. */
@Component({
  selector: 'app-start-rule',
  imports: [FORM, MapFieldComponent],
  template: `
    <app-switch-field [isOn]="data.hasStartRule()" (isOnChange)="setSwitch('hasStartRule', $event)">
      <span slot="label"
        >Restrict/enforce the client membership purchases to use a <b>Membership Start Date</b></span
      >
    </app-switch-field>
    @if (data.hasStartRule()) {
      <app-map-field
        class="hanging"
        name="Type of start date"
        [choices]="rules().types"
        [(chosen)]="data.membership_enforce_start_date"
      />
      @switch (data.membership_enforce_start_date()) {
        @case (kinds.DAY_OF_WEEK) {
          <app-map-field
            class="hanging"
            name="Day of the week"
            [choices]="rules().weekDays"
            [(chosen)]="data.membership_enforce_day_of_week"
          />
        }
        @case (kinds.DAY_OF_MONTH) {
          <app-map-field
            class="hanging"
            name="Day of the month"
            [choices]="datesForDayOfMonth()"
            [hasError]="isDayMissing()"
            [(chosen)]="data.membership_enforce_day_of_month"
          />
        }
        @case (kinds.SPECIFIC_DATE) {
          <app-field class="hanging" [hasError]="isDayMissing()">
            <app-date-control
              controlId="membership-enforce-start-date"
              label="Start date"
              [min]="today"
              [model]="data.membership_enforce_fixed_start_date()"
              (modelChange)="data.membership_enforce_fixed_start_date.set($any($event) ?? '')"
            />
          </app-field>
        }
        @case (kinds.CUSTOM) {
          <app-map-field
            class="hanging"
            name="Days after purchase"
            [choices]="datesForCustomType()"
            [(chosen)]="data.membership_enforce_fixed_start_date_custom"
          />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class StartRuleComponent extends AreaSection {
  /**
   * Marks the day of the month or the specific date, whichever is shown. The other two types show
   * no error.
   */
  readonly isDayMissing = input(false);

  /**
   * The earliest date that can be picked, set when the component is created.
   */
  protected readonly today = toDay(now());
  /**
   * Makes the constants available to the template, which can reach only members of the class.
   */
  protected readonly kinds = StartRule;
  protected readonly rules = computed(() => startRules(this.source()));
  /**
   * Offers 1 to 365, or to 366 in a leap year. A stored "366" extends the list to 366 in a shorter
   * year too, so the select still has an option for it. An empty or non-numeric value counts as 0
   * and adds nothing.
   */
  protected readonly datesForCustomType = computed(() =>
    daysTo(getDaysInYear(now()), this.data.membership_enforce_fixed_start_date_custom()),
  );
  /**
   * The length follows the current month. In a February with 28 days, a stored "31" gives max(28,
   * 31) = 31 choices, and a stored "5" gives 28. Without the extension, the select would have no
   * option for the stored day.
   */
  protected readonly datesForDayOfMonth = computed(() =>
    daysTo(getDaysInMonth(now()), this.data.membership_enforce_day_of_month()),
  );
}
