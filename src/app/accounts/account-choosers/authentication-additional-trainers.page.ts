/*
 * Turns the additionalTrainers list in the state into one group of rows for the chooser template
 * shared with the sibling pages. The rows are computed, so they follow the signals they read.
 */
import { Component, computed } from '@angular/core';
import type { AdditionalTrainer } from '@core/session/login-result';
import { AccountChooser, type AccountGroup, CHOOSER_IMPORTS } from './account-chooser';

/** Lists the businesses that the user works for. */
@Component({
  selector: 'app-authentication-additional-trainers',
  imports: CHOOSER_IMPORTS,
  templateUrl: './account-chooser.html',
  styleUrl: './account-chooser.css',
})
export default class AuthenticationAdditionalTrainersPage extends AccountChooser {
  override readonly text = () => "Please choose which business account you'd like to sign in to...";
  /**
   * Names 'Ann' and 'Gym' give the label "Ann (Gym)". A missing name becomes empty text, not the
   * word "null".
   */
  readonly groups = computed<readonly AccountGroup[]>(() => [
    {
      rows: this.listFromState<AdditionalTrainer>('additionalTrainers').map(
        ({ id, name_pt, business_name_pt }) => ({
          name: `${name_pt ?? ''} (${business_name_pt ?? ''})`,
          fields: { additional_trainer_id: id },
        }),
      ),
    },
  ]);
}
