/*
 * Splits the accounts list in the state into one group of rows per kind, each sorted by user name.
 * KINDS decides which login_as values belong under which heading, and fieldsOf decides what a row
 * carries to identify the account.
 */
import { Component, computed } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { sortByName } from '@core/records/objects';
import type { AccountOfAnyKind } from '@core/session/login-result';
import { AccountChooser, type AccountGroup, CHOOSER_IMPORTS } from './account-chooser';

/**
 * The order here is the order of the groups. An account whose login_as is in none of these entries
 * isn't listed.
 */
const KINDS: readonly (readonly [heading: string, ...kinds: string[]])[] = [
  ['Owner Trainers', 'pts'],
  ['Trainers', 'pt', 'trainer'],
  ['Clients', 'client'],
];

/** Lists the accounts of a user who has several roles: owner, trainer or client. */
@Component({
  selector: 'app-authentication-multi-accounts',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationMultiAccountsPage extends AccountChooser {
  override readonly text = () => "Please choose which type of account you'd like to sign in to...";
  readonly groups = computed<readonly AccountGroup[]>(() =>
    KINDS.map(([heading, ...kinds]) => {
      const accounts = this.listFromState<AccountOfAnyKind>('accounts').filter(({ login_as }) =>
        kinds.includes(login_as),
      );
      const sorted = sortByName(accounts, ({ user_name }) => user_name);
      return {
        heading,
        rows: sorted.map((account) => ({ name: account.user_name ?? '', fields: fieldsOf(account) })),
      };
    }),
  );
}

/** "client" and "pt" need the account's id. The other types only occur once. */
function fieldsOf({ login_as, user_id }: AccountOfAnyKind): ServerRecord {
  // With user_id 7, a "client" gives family_client_id 7, while a "pt" gives extra_pt_id 7.
  if (login_as === 'client') return { login_as, family_client_id: user_id };
  if (login_as === 'pt') return { login_as, extra_pt_id: user_id };
  return { login_as };
}
