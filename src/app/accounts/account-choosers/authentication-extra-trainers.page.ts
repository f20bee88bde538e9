/*
 * Turns the extraPts list in the state into one group of business rows, last entry first.
 */
import { Component, computed } from '@angular/core';
import type { ExtraAccount } from '@core/session/login-result';
import { AccountChooser, type AccountGroup, CHOOSER_IMPORTS, toBusinessRow } from './account-chooser';

/** Lists the businesses that the user owns. */
@Component({
  selector: 'app-authentication-extra-trainers',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationExtraTrainersPage extends AccountChooser {
  override readonly title = 'Choose your account';
  override readonly text = () => 'Select which business account to continue with...';
  /**
   * Reversing after map is what protects the state: map returns a new array, so reverse doesn't
   * touch the stored list.
   */
  readonly groups = computed<readonly AccountGroup[]>(() => [
    { rows: this.listFromState<ExtraAccount>('extraPts').map(toBusinessRow).reverse() },
  ]);
}
