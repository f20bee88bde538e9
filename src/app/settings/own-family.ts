import { inject } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { ListState, sessionSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { ClientRecordService } from '@app/clients/client-record.service';
import { FamilyMember } from '@app/clients/clients-family-account/family-member.model';

const ownFamily = sessionSlice(() => new ListState<FamilyMember>());

/**
 * The family of the signed-in client, including their own account. Empty if there is no family. Shared by the
 * settings menu and the family page.
 */
export function ownFamilyList(
  arrange?: (accounts: readonly FamilyMember[]) => readonly FamilyMember[],
): PagedList<FamilyMember> {
  const records = inject(ClientRecordService);
  const state = inject(StateService);
  return new PagedList({
    slice: () => state.of(ownFamily),
    load: () => records.getFamilyAccounts(state.globalState.user().id ?? ''),
    record: FamilyMember,
    arrange,
    isQuiet: true,
  });
}
