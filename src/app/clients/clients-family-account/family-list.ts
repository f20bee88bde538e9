/*
 * Builds a paged list over the shared `clientFamily` state, so pages using it see the same
 * accounts. It injects its services, so it has to be called in an injection context, such as a
 * field initializer. Each load asks for the family of whichever client is open at that moment.
 */
import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { clientsState } from '@core/people/client-list.state';
import { ClientService } from '@core/people/client.service';
import { StateService } from '@core/state/state.service';
import { ClientRecordService } from '../client-record.service';
import { clientFamily } from '../clients.state';
import { seesOwnClientsOnly } from '../client-rights';
import { FamilyMember } from './family-member.model';

/**
 * All accounts of the open client's family, shared by the client pages. Empty if there is no family. Members
 * who the user can't see are `disabled`.
 */
export function familyList(
  arrange?: (accounts: readonly FamilyMember[]) => readonly FamilyMember[],
): PagedList<FamilyMember> {
  const clients = inject(ClientService);
  const records = inject(ClientRecordService);
  const state = inject(StateService);
  const isLimited = seesOwnClientsOnly();
  return new PagedList<FamilyMember>({
    slice: () => state.of(clientFamily),
    load: async () => {
      const id = state.of(clientsState).currentItem()?.id ?? '';
      const accounts = rowsOf<FamilyMember>(await lastValueFrom(records.getFamilyAccounts(id)));
      // Reading all clients is needed only to find hidden members, so it is skipped for unlimited
      // users and empty families.
      if (!isLimited || !accounts.length) return accounts.map((account) => new FamilyMember(account));
      const seen = new Set((await clients.getAll()).map((client) => client.id));
      // With clients 1 and 2 visible and accounts 1 and 3 in the family, account 3 becomes
      // disabled and account 1 doesn't. None is dropped.
      return accounts.map((account) => new FamilyMember({ ...account, disabled: !seen.has(account.id) }));
    },
    arrange,
  });
}
