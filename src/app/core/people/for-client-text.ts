import { type Signal, computed, inject, signal } from '@angular/core';
import type { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { ClientModel } from './client.model';
import { ClientService } from './client.service';

/**
 * For pages where a client books or pays. Returns "for Ida Moss" if the client is in a family, and ""
 * otherwise.
 */
export function forClientText(): Signal<string> {
  const state = inject(StateService);
  const hasFamily = signal(false);
  void isFamily(inject(ClientService)).then((isOne) => hasFamily.set(isOne));
  return computed(() => nameOf(state.globalState.user(), hasFamily()));
}

/** The same for questions outside a page. */
export const loadForClientText = async (clients: ClientService, user: UserModel): Promise<string> =>
  nameOf(user, await isFamily(clients));

/** A signed-in client can only see their own family. */
const isFamily = (clients: ClientService): Promise<boolean> =>
  clients.getAll().then(
    ({ length }) => length > 1,
    () => false,
  );

const nameOf = (user: UserModel, hasFamily: boolean): string =>
  user.parent_family_account_id || hasFamily ? `for ${new ClientModel(user).shownName}` : '';
