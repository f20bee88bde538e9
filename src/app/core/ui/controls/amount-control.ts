import type { Signal } from '@angular/core';

/** What `app-field` and `TypedAmounts` need to know about an `app-number-control`. */
export abstract class AmountControl {
  /** Whether the text in the field isn't a valid amount. */
  abstract readonly isInvalid: Signal<boolean>;

  /** Completes "Please enter a valid amount", e.g. with " of 5 or more". */
  abstract hint(): string;
}
