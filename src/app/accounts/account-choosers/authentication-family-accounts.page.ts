/*
 * Turns the familyAccounts list in the state into one group of rows with avatars, and names the
 * shared address in the text above them. Each row carries the member's client_id as
 * family_client_id.
 */
import { Component, computed } from '@angular/core';
import { toPhotoUrl } from '@core/records/base-model-helpers';
import type { FamilyMember } from '@core/session/login-result';
import { AccountChooser, type AccountGroup, CHOOSER_IMPORTS } from './account-chooser';

/** Lists the members of a family who share an email address. */
@Component({
  selector: 'app-authentication-family-accounts',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationFamilyAccountsPage extends AccountChooser {
  override readonly title = 'Choose your account';
  override readonly text = () =>
    `As this is a shared client email address (${this.fromState<string>('familyEmail')}), please choose your name below:`;
  /**
   * Missing name parts are dropped before joining, so a member with only the first name 'Ann' is
   * shown as "Ann" without a trailing space.
   */
  readonly groups = computed<readonly AccountGroup[]>(() => [
    {
      rows: this.listFromState<FamilyMember>('familyAccounts').map(
        ({ client_id, first, last, photo_url, avatar_color }) => ({
          name: [first, last].filter(Boolean).join(' ') || 'No name',
          fields: { family_client_id: client_id },
          avatar: { src: toPhotoUrl(photo_url), first, last, color: avatar_color },
        }),
      ),
    },
  ]);
}
