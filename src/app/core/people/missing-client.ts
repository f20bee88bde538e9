import { computed, effect } from '@angular/core';
import { isWorthALook, timed } from '@core/data/look-again';
import type { SelectionList } from '@core/data/selection-list';
import { now } from '@core/records/clock';
import type { ClientModel } from './client.model';

/**
 * Whom a search doesn't find may have been added elsewhere since the phone read its list. So the service is asked before the
 * list says that there is nobody: who reads that adds them a second time. What it returns asks again at once, for who comes
 * back from adding somebody and doesn't know whether that was saved.
 */
export function askForMissing(
  list: SelectionList<ClientModel>,
  load: () => Promise<void>,
): () => Promise<void> {
  const kept = {};
  let readAt = 0;
  const isMissing = computed(() => Boolean(list.text().trim()) && list.isEmpty());
  const show = (isLoaded: boolean, hasFailed: boolean) => {
    list.isLoaded.set(isLoaded);
    list.hasFailed.set(hasFailed);
  };

  async function look(): Promise<void> {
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
    if (!isMissing()) show(true, false);
    else if (isWorthALook(kept, readAt)) void look();
  });
  return async () => {
    if (isMissing()) await look();
  };
}
