import { type Signal, type WritableSignal, computed, effect } from '@angular/core';
import { shouldRefresh, timed } from '@core/data/refresh-timing';
import { now } from '@core/records/clock';

interface SearchedList {
  readonly text: Signal<string>;
  readonly isEmpty: Signal<boolean>;
  readonly isLoaded: WritableSignal<boolean>;
  readonly hasFailed: WritableSignal<boolean>;
}

/**
 * Reloads the clients if a search finds none, as the client may have been added on another device. Without
 * this, users would see "No client found" and add the client again. Call the returned function to check once
 * more: when the user taps "Try again", or returns from adding a client and the response was lost.
 */
export function refetchIfNotFound(list: SearchedList, load: () => Promise<void>): () => Promise<void> {
  const loadTimeKey = {};
  let hasChecked = false;
  let loadedAt = 0;
  const isMissing = computed(() => Boolean(list.text().trim()) && list.isEmpty());
  const show = (isLoaded: boolean, hasFailed: boolean) => {
    list.isLoaded.set(isLoaded);
    list.hasFailed.set(hasFailed);
  };

  async function look(): Promise<void> {
    hasChecked = true;
    show(false, false);
    try {
      await timed(loadTimeKey, load());
      loadedAt = now();
      show(true, false);
    } catch {
      // The user may have changed the search text since, so that clients are found again.
      show(!isMissing(), isMissing());
    }
  }

  effect(() => {
    if (!isMissing()) {
      if (hasChecked) show(true, false);
      hasChecked = false;
    } else if (list.isLoaded() && shouldRefresh(loadTimeKey, loadedAt)) void look();
  });
  return async () => {
    if (isMissing()) await look();
  };
}
