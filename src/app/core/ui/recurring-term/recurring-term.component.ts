import { Component, computed, inject, input, model } from '@angular/core';
import { RepeatTypes, type RepeatPeriod } from '@core/constants/repeat-types';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import type { FieldErrors } from '../field/field-errors';
import { FORM } from '../form';
import type { RecurringTerm } from './recurring-term';

/** The parts that can be locked separately. "term" is the rollover, the count and the period. */
export type TermPart = 'startDate' | 'term' | 'amount';

/**
 * The form rows for a recurring payment: start date, term and amount. Locked parts are read-only. Buttons for the
 * amount go into `slot="amount"`. Create its `errors` with `missingInTerm`.
 */
@Component({
  selector: 'app-recurring-term',
  imports: [DateTimePipe, FORM, PricePipe],
  templateUrl: './recurring-term.component.html',
  styles: `
    /* Consecutive locked parts look like one block. */
    .facts:has(+ .facts) {
      padding-bottom: 0;
    }

    .facts + .facts {
      padding-top: 0;
    }

    /* On a narrow phone, the period moves below the amount, which is never cut off. */
    .sum {
      flex-wrap: wrap;
      row-gap: 0;
    }

    .short .sum {
      justify-content: flex-end;
    }

    .sum ::ng-deep input {
      flex: none;
      max-width: 100%;
      font: inherit;
    }

    .short .sum ::ng-deep input {
      text-align: right;
    }

    .sum ::ng-deep span {
      font: 400 16px/22px var(--ion-font-family);
    }
  `,
})
export class RecurringTermComponent {
  readonly term = model.required<RecurringTerm>();
  readonly periods = input.required<readonly RepeatPeriod[]>();
  readonly errors = input.required<FieldErrors>();
  readonly locked = input<readonly TermPart[]>([]);
  /** Shows only the amount, for an existing payment. */
  readonly isAmountOnly = input(false);
  /** Marks the rows as required. */
  readonly isRequired = input(false);

  protected readonly currencySign = inject(StateService).globalState.currencySign;
  protected readonly longest = RepeatTypes.LONGEST_TERM;
  protected readonly entry = fields(this.term);
  /** If only the amount can be typed, it is shown below its label. */
  protected readonly isAlone = computed(() => this.isAmountOnly() || this.locked().includes('term'));
  protected readonly title = computed(() => RepeatTypes.titleOf(this.term().termPeriod));
  protected readonly each = computed(() => this.title() && `per ${this.title()}`);
  protected readonly rollover = computed(() => `Rollover ${this.title()} by ${this.title()} until cancelled`);
  /** "12 weeks" or "Weekly rollover". */
  protected readonly duration = computed(() => {
    const { unlimited, termCount, termPeriod } = this.term();
    const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === termPeriod);
    if (!period) return '';
    if (unlimited) return `${period.rolloverTitle} rollover`;
    return `${termCount ?? 0} ${termCount === 1 ? period.periodTitle : period.durationTitle}`;
  });
}
