import type { Signal } from '@angular/core';

/** A field for money as the row sees it that it stands in. */
export abstract class AmountControl {
  /** What was typed is no amount. */
  abstract readonly isRefused: Signal<boolean>;

  /** What would be taken in its place: ends "Please enter a valid amount". */
  abstract hint(): string;
}
