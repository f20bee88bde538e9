import type { Signal } from '@angular/core';

/** What a list frame draws: a `PagedList` or a `SelectionList`. */
export interface ShownList {
  /** Until then placeholders show, or the offer to try again. */
  readonly isLoaded: Signal<boolean>;
  /** The last load has failed. */
  readonly hasFailed: Signal<boolean>;
  /** Why the service won't tell, in its own words; "" where it gave no reason. */
  readonly refusal: Signal<string>;
  readonly isEmpty: Signal<boolean>;
  readonly hasMore: Signal<boolean>;
  readonly more: () => unknown;
  /** Loads the rows again for who pulls them down. Its promise ends the indicator. */
  readonly refresh?: () => Promise<unknown>;
  /** What is searched. */
  readonly text: Signal<string>;
  /** Counts how often the rows have begun anew, for the frame to show them from the top. */
  readonly begun?: Signal<number>;
}
