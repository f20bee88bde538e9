import { inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/**
 * Returns a function for the id of the client that a page is about: the given client, or else the signed-in
 * one. Call it in a field initialiser.
 */
export function subjectClientId(): (client?: { readonly id: string } | null) => string {
  const state = inject(StateService);
  return (client) => {
    const { client_id, id, user_id } = state.globalState.user();
    return client?.id || client_id || id || user_id || '';
  };
}
