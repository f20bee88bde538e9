import { Component, computed, inject, input, model } from '@angular/core';
import { RepeatTypes, type RepeatPeriod } from '@core/constants/repeat-types';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import type { FieldErrors } from '../field/field-errors';
import { FORM } from '../form';
import type { RecurringTerm } from './recurring-term';

/** Parts that can be locked apart from each other. The term is the rollover, the count and the period. */
export type TermPart = 'startDate' | 'term' | 'amount';

/**
 * The rows in which a recurring payment is agreed. What is locked is only read. Actions on the amount stand beside it, in
 * `slot="amount"`. Its `errors` are those of `missingInTerm`.
 */
@Component({
  selector: 'app-recurring-term',
  imports: [DateTimePipe, FORM, PricePipe],
  templateUrl: './recurring-term.component.html',
  styles: `
    /* Locked parts that follow each other are one block. */
    .facts:has(+ .facts) {
      padding-bottom: 0;
    }

    .facts + .facts {
      padding-top: 0;
    }

    /* On a narrow phone the period goes beneath the amount, which is never cut. */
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
  /** Leaves out the rest, for a payment that is known already. */
  readonly isAmountOnly = input(false);
  /** Marks the rows that must be filled in. */
  readonly isRequired = input(false);

  protected readonly currencySign = inject(StateService).globalState.currencySign;
  protected readonly longest = RepeatTypes.LONGEST_TERM;
  protected readonly entry = fields(this.term);
  /** What is left to be typed stands under its label. */
  protected readonly isAlone = computed(() => this.isAmountOnly() || this.locked().includes('term'));
  protected readonly title = computed(() => RepeatTypes.titleOf(this.term().termPeriod));
  protected readonly each = computed(() => this.title() && `per ${this.title()}`);
  protected readonly rollover = computed(() => `Rollover ${this.title()} by ${this.title()} until cancelled`);
  /** "12 weeks" or "Weekly rollover". */
  protected readonly duration = computed(() => {
    const { unlimited, termCount, termPeriod } = this.term();
    const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === termPeriod);
    if (!period) return '';
    return unlimited ? `${period.rolloverTitle} rollover` : `${termCount ?? 0} ${period.durationTitle}`;
  });
}
