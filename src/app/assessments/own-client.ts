import { computed, inject, signal } from '@angular/core';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { subjectClientId } from '@core/people/subject-client-id';
import { StateService } from '@core/state/state.service';

/**
 * The signed-in client. Has only the data of the session until `load` has read the whole record. Call this in a field of a
 * page, as it injects services.
 */
export function ownClient() {
  const clients = inject(ClientService);
  const state = inject(StateService);
  const ownId = subjectClientId();
  const loaded = signal<ClientModel | undefined>(undefined);
  const client = computed(() => {
    const user = state.globalState.user();
    const id = ownId();
    if (loaded()?.id === id) return loaded() ?? new ClientModel();
    return new ClientModel({ ...user, id, photo_filename_webpath: user.photo });
  });
  return {
    client,
    changed: (changed: ClientModel): void => loaded.set(changed),
    /** Resolves to undefined if loading fails. The record mustn't be edited then. */
    load: async (): Promise<ClientModel | undefined> => {
      const found = await clients.getByIdAsync(client().id).catch(() => undefined);
      if (found) loaded.set(found);
      return found;
    },
  };
}
