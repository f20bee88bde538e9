import { Injectable, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { NavService } from './nav.service';

/**
 * What a page hands to the page that it opens. It lives in memory only: it can hold a password, which the browser's
 * history would keep.
 */
@Injectable({ providedIn: 'root' })
export class NavParamsService {
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  /** Each pair of pages agrees on the fields. */
  state: Readonly<Record<string, unknown>> | null = null;

  /** Leaves the page for the one that the user came from, or for the start page when there is none, which takes its place. */
  backRouter(): void {
    if (canGoBack()) this.#nav.back();
    else void this.#nav.navigateRoot('/', { replaceUrl: true });
  }

  /** Goes back to the page of the navigation before, or to a fixed page of the area when there was none. */
  goBack(fallback: string): Promise<boolean> {
    return this.#nav.navigateBack(this.#state.previousRoute || fallback);
  }
}

/** A question that was just answered still has a step of its own in the history. */
function canGoBack(): boolean {
  const { place = 0, isCover } = (history.state ?? {}) as {
    readonly place?: number;
    readonly isCover?: boolean;
  };
  const { navigation } = window as {
    navigation?: { readonly currentEntry: { readonly index: number } | null };
  };
  // The history's length wouldn't do for older iPhones: it counts the pages of others too, and those that lie ahead.
  return (navigation?.currentEntry?.index ?? place) > Number(Boolean(isCover));
}
