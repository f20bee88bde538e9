import type { Signal } from '@angular/core';

/** A list that `app-list-frame` can display: a `PagedList` or a `SelectionList`. */
export interface ShownList {
  /** While false, the frame shows placeholders, or "Try again" if loading has failed. */
  readonly isLoaded: Signal<boolean>;
  readonly hasFailed: Signal<boolean>;
  /** The service's reason for refusing, or "" if it gave none. */
  readonly refusal: Signal<string>;
  readonly isEmpty: Signal<boolean>;
  readonly hasMore: Signal<boolean>;
  readonly more: () => unknown;
  /** Reloads the rows for pull to refresh, whose spinner shows until the promise resolves. */
  readonly refresh?: () => Promise<unknown>;
  /** The search text. */
  readonly text: Signal<string>;
  /** Increases whenever the frame should scroll to the top. */
  readonly scrollToTopCount?: Signal<number>;
}
