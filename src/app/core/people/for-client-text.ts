import { type Signal, computed, inject, signal } from '@angular/core';
import type { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { ClientService } from './client.service';

/** Says on a page by which a client does something for whom that is, where a family has several accounts: "for Ida Moss". */
export function forClientText(): Signal<string> {
  const state = inject(StateService);
  const hasFamily = signal(false);
  void isFamily(inject(ClientService)).then((isOne) => hasFamily.set(isOne));
  return computed(() => nameOf(state.globalState.user(), hasFamily()));
}

/** The same for a question that any page may lead to. */
export const readForWhom = async (clients: ClientService, user: UserModel): Promise<string> =>
  nameOf(user, await isFamily(clients));

/** A client's own list holds the family alone. */
const isFamily = (clients: ClientService): Promise<boolean> =>
  clients.getAll().then(
    ({ length }) => length > 1,
    () => false,
  );

const nameOf = ({ first, last, parent_family_account_id }: UserModel, hasFamily: boolean): string =>
  parent_family_account_id || hasFamily ? `for ${[first, last].filter(Boolean).join(' ')}` : '';
