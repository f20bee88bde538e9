/*
 * Turns the diffAccounts list in the state into one group of rows, in the order of that list. Each
 * row carries its account's id as diff_account_id, while display and selection are inherited from
 * AccountChooser.
 */
import { Component, computed } from '@angular/core';
import type { OtherBusinessAccount } from '@core/session/login-result';
import { AccountChooser, type AccountGroup, CHOOSER_IMPORTS } from './account-chooser';

/** Lists the businesses that the user is a client of. The chosen one may require another choice. */
@Component({
  selector: 'app-authentication-diffirent-accounts',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationDiffirentAccountsPage extends AccountChooser {
  override readonly text = () => 'Please choose one account to sign in:';
  protected override readonly canChooseAgain = true;
  /**
   * An account without a name still gets a row, with an empty label.
   */
  readonly groups = computed<readonly AccountGroup[]>(() => [
    {
      rows: this.listFromState<OtherBusinessAccount>('diffAccounts').map(({ account_id, account_name }) => ({
        name: account_name ?? '',
        fields: { diff_account_id: account_id },
      })),
    },
  ]);
}
