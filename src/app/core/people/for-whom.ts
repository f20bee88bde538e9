import { type Signal, computed, inject, signal } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { ClientService } from './client.service';

/** Says on a page by which a client does something for whom that is, where a family has several accounts: "for Ida Moss". */
export function forWhom(): Signal<string> {
  const state = inject(StateService);
  const hasFamily = signal(false);
  // A client's own list holds the family alone.
  inject(ClientService)
    .getAll()
    .then((family) => hasFamily.set(family.length > 1))
    .catch(() => undefined);
  return computed(() => {
    const { first, last, parent_family_account_id } = state.globalState.user();
    const isAsked = Boolean(parent_family_account_id) || hasFamily();
    return isAsked ? `for ${[first, last].filter(Boolean).join(' ')}` : '';
  });
}
