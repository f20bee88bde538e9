/*
 * Shows the extraAccounts list from the state as one sorted group, and asks for confirmation
 * before switching. A chosen row goes to onselect, which waits for the answer, and then to
 * handleSwitch, which hands the row's fields to SessionStart.
 */
import { Component, computed, inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { sortByName } from '@core/records/objects';
import type { ExtraAccount } from '@core/session/login-result';
import { SessionStart } from '@core/session/session-start';
import {
  type AccountGroup,
  type AccountRow,
  AccountChooser,
  CHOOSER_IMPORTS,
  toBusinessRow,
} from './account-chooser';

/** Lists the other businesses of an owner who is already signed in. */
@Component({
  selector: 'app-authentication-extra-accounts',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationExtraAccountsPage extends AccountChooser {
  readonly #alert = inject(AlertService);
  readonly #start = inject(SessionStart);

  override readonly title = 'Choose your account';
  override readonly notice = 'Select which business account to continue with...';
  protected override readonly defaultBack = '/setting-menu';
  /**
   * The spread copies the list first, because reverse works in place and could otherwise reorder
   * an array that the state still holds.
   */
  readonly groups = computed<readonly AccountGroup[]>(() => [
    {
      rows: sortByName(
        [...this.listFromState<ExtraAccount>('extraAccounts')].reverse(),
        ({ name }) => name,
      ).map(toBusinessRow),
    },
  ]);

  /**
   * Any answer other than 'yes' ends here without a switch.
   */
  override async onselect(row: AccountRow): Promise<void> {
    const answer = await this.#alert.ask({ message: markup`Switch to <strong>${row.name}</strong>?` });
    if (answer === 'yes') await this.handleSwitch(row);
  }

  handleSwitch({ fields }: AccountRow): Promise<void> {
    return this.#start.switchAccount(fields);
  }
}
