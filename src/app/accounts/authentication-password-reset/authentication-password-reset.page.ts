/*
 * Validates an email address, asks the server to send the reset link and then returns to the
 * sign-in page. PasswordResetStep supplies the layout, the text signal and the services. The
 * request also names a business if the address of this page or the current brand provides one.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { MessageConstants } from '@core/constants/message.constants';
import { isEmail } from '@core/records/texts';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { PasswordResetStep, STEP_IMPORTS } from '../password-reset-step/password-reset-step';

/** Emails a link for choosing a new password. */
@Component({
  selector: 'app-authentication-password-reset',
  imports: STEP_IMPORTS,
  templateUrl: '../password-reset-step/password-reset-step.html',
  styleUrl: '../password-reset-step/password-reset-step.css',
})
export default class AuthenticationPasswordResetPage extends PasswordResetStep {
  readonly #navParams = inject(NavParamsService);
  /**
   * Undefined until the route emits its parameters, hence the optional access below.
   */
  readonly #query = toSignal(inject(ActivatedRoute).queryParamMap);

  override readonly lead = "Enter your email address below and we'll email you a password reset link.";
  readonly label = 'Email';
  readonly button = 'Email me reset instructions';
  override readonly inputMode = 'email';
  override readonly onBack = () => this.#navParams.goBack('/authentication-login');

  override ngOnEnter(): void {
    super.ngOnEnter();
    // Empties the field on each entry, so an address from an earlier visit doesn't remain.
    this.text.set('');
  }

  readonly submit = async (): Promise<void> => {
    if (this.isBusy()) return;
    const email = this.text().trim();
    // The untrimmed text picks the message, so a field with only spaces is reported as invalid and
    // not as empty.
    if (!isEmail(email))
      return this.showError(
        this.text() ? MessageConstants.INVALID_EMAIL_MESSAGE : 'Enter your email address',
      );
    const sent = await this.writes.runWrite({
      send: () => this.users.resetPassword({ email, ...this.#business() }),
      ok: 'Sent. Please check your email and follow the instructions to reset your password, then try to sign in again!',
      loader: 'form',
    });
    if (sent) await this.gotoSignIn();
  };

  /** Limits the reset to one business, as the same email address may have accounts at several. */
  #business(): object {
    const clientArea = this.#query()?.get('clientArea');
    const { id, name } = this.state.brand();
    // A client area from the query wins over the brand: "acme" gives client_area "acme" even if
    // the brand has an id. With neither, the request isn't limited.
    return clientArea ? { client_area: clientArea } : id ? { brand_name: name } : {};
  }
}
