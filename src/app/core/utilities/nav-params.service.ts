import { Injectable, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { NavService } from './nav.service';

/**
 * Passes data to the page that opens next, and goes back to earlier pages. The data is only kept in
 * memory, as it may contain a password, which would otherwise stay in the browser's history.
 */
@Injectable({ providedIn: 'root' })
export class NavParamsService {
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  /** The two pages decide which fields it has. */
  state: Readonly<Record<string, unknown>> | null = null;

  /** Returns to the previous page. If there is none, the start page replaces this one. */
  backRouter(): void {
    if (canGoBack()) this.#nav.back();
    else void this.#nav.navigateRoot('/', { replaceUrl: true });
  }

  /** Returns to the previous route, or to the given page if there is none. */
  goBack(fallback: string): Promise<boolean> {
    return this.#nav.navigateBack(this.#state.previousRoute || fallback);
  }
}

/** A dialog that was just answered still has its own entry in the history, which doesn't count. */
export function canGoBack(): boolean {
  const { place = 0, isCover } = (history.state ?? {}) as {
    readonly place?: number;
    readonly isCover?: boolean;
  };
  const { navigation } = window as {
    navigation?: { readonly currentEntry: { readonly index: number } | null };
  };
  // For older iPhones without `navigation`. `history.length` would include other websites and later pages.
  return (navigation?.currentEntry?.index ?? place) > Number(Boolean(isCover));
}
