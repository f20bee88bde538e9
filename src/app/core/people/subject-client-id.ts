import { inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/** Whose training, food or figures something is about: the given client's, else the signed-in client's. For a field. */
export function subjectClientId(): (client?: { readonly id: string } | null) => string {
  const state = inject(StateService);
  return (client) => {
    const { client_id, id, user_id } = state.globalState.user();
    return client?.id || client_id || id || user_id || '';
  };
}
