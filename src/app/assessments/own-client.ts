import { computed, inject, signal } from '@angular/core';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { subjectClientId } from '@core/people/subject-client-id';
import { StateService } from '@core/state/state.service';

/** The signed-in client: at once what the session knows of them, after `load` their whole record. Make it in a field. */
export function ownClient() {
  const clients = inject(ClientService);
  const state = inject(StateService);
  const ownId = subjectClientId();
  const known = signal<ClientModel | undefined>(undefined);
  const client = computed(() => {
    const user = state.globalState.user();
    const id = ownId();
    if (known()?.id === id) return known() ?? new ClientModel();
    return new ClientModel({ ...user, id, photo_filename_webpath: user.photo });
  });
  return {
    client,
    changed: (changed: ClientModel): void => known.set(changed),
    /** Without it there is less to show, and nothing may be changed. */
    load: async (): Promise<ClientModel | undefined> => {
      const found = await clients.getByIdAsync(client().id).catch(() => undefined);
      if (found) known.set(found);
      return found;
    },
  };
}
