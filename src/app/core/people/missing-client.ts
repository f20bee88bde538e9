import { type Signal, type WritableSignal, computed, effect } from '@angular/core';
import { shouldRefresh, timed } from '@core/data/look-again';
import { now } from '@core/records/clock';

interface SearchedList {
  readonly text: Signal<string>;
  readonly isEmpty: Signal<boolean>;
  readonly isLoaded: WritableSignal<boolean>;
  readonly hasFailed: WritableSignal<boolean>;
}

/**
 * Whom a search doesn't find may have been added elsewhere since the phone read its list. So the service is asked before the
 * list says that there is nobody: who reads that adds them a second time. What it returns asks again at once, for who comes
 * back from adding somebody and doesn't know whether that was saved.
 */
export function refetchIfNotFound(list: SearchedList, load: () => Promise<void>): () => Promise<void> {
  const kept = {};
  let isAsked = false;
  let readAt = 0;
  const isMissing = computed(() => Boolean(list.text().trim()) && list.isEmpty());
  const show = (isLoaded: boolean, hasFailed: boolean) => {
    list.isLoaded.set(isLoaded);
    list.hasFailed.set(hasFailed);
  };

  async function look(): Promise<void> {
    isAsked = true;
    show(false, false);
    try {
      await timed(kept, load());
      readAt = now();
      show(true, false);
    } catch {
      // Another search may have found somebody meanwhile.
      show(!isMissing(), isMissing());
    }
  }

  effect(() => {
    if (!isMissing()) {
      if (isAsked) show(true, false);
      isAsked = false;
    } else if (shouldRefresh(kept, readAt)) void look();
  });
  return async () => {
    if (isMissing()) await look();
  };
}
