import type { Signal } from '@angular/core';

/** The part of `app-number-control` that `app-field` and `TypedAmounts` use. */
export abstract class AmountControl {
  /** Whether the text in the field isn't a valid amount. */
  abstract readonly isInvalid: Signal<boolean>;

  /** Completes "Please enter a valid amount", e.g. with " of 5 or more". */
  abstract hint(): string;
}
