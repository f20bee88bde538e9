/*
 * Checks a client area name with the server before the password reset continues. The layout and
 * shared services come from PasswordResetStep. A name that is found travels to the reset page as a
 * query parameter, where it limits the reset to that business.
 */
import { Component } from '@angular/core';
import { PasswordResetStep, STEP_IMPORTS } from '../password-reset-step/password-reset-step';

/** Asks clients which business to reset the password for. */
@Component({
  selector: 'app-authentication-password-reset-client-area',
  imports: STEP_IMPORTS,
  templateUrl: '../password-reset-step/password-reset-step.html',
  styleUrl: '../password-reset-step/password-reset-step.css',
})
export default class AuthenticationPasswordResetAreaPage extends PasswordResetStep {
  override readonly lead = 'Enter the name of the business or the web address of its client area.';
  readonly label = 'Client Area name';
  readonly button = 'Confirm client area name';

  readonly submit = async (): Promise<void> => {
    if (this.isBusy()) return;
    const clientArea = this.text().trim();
    if (!clientArea) return this.showError('Enter your Client Area name');
    const found = await this.writes.runWrite({
      send: () => this.users.getClientArea(clientArea),
      loader: 'form',
    });
    // The parameter's name must match the one that the reset page reads. Without a result, the
    // user stays here.
    if (found)
      await this.nav.navigateForward('/authentication-password-reset', { queryParams: { clientArea } });
  };
}
