import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { MessageConstants } from '@core/constants/message.constants';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import { isEmail } from '@core/records/texts';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/shell/base-page';
import { StateService } from '@core/state/state.service';
import { FieldComponent } from '@core/ui/field/field.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';

/** Has a link mailed with which a new password can be chosen. */
@Component({
  selector: 'app-authentication-password-reset',
  imports: [FieldComponent, FormsModule, SignInFrameComponent],
  template: `
    <app-sign-in-frame
      title="Forgot your password?"
      button="Email me reset instructions"
      [back]="onBack"
      (submitted)="resetPassword()"
    >
      <p class="lead">Enter your email address below and we'll email you a password reset link.</p>
      <app-field label="Email" [hasError]="isErrorEmail()">
        <input
          type="text"
          inputmode="email"
          autocomplete="off"
          autocapitalize="off"
          spellcheck="false"
          enterkeyhint="send"
          [disabled]="isBusy()"
          [(ngModel)]="email"
          (ngModelChange)="isErrorEmail.set(false)"
          (keydown.enter)="resetPassword()"
        />
      </app-field>
      <button type="button" class="text-button" (click)="gotoSignIn()">Back to sign in</button>
    </app-sign-in-frame>
  `,
  styleUrl: './password-reset.css',
})
export default class AuthenticationPasswordResetPage extends BasePage {
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  readonly #toast = inject(ToastService);
  readonly #nav = inject(NavController);
  readonly #navParams = inject(NavParamsService);
  readonly #query = toSignal(inject(ActivatedRoute).queryParamMap);

  protected readonly email = signal('');
  protected readonly isErrorEmail = signal(false);
  protected readonly isBusy = computed(() => this.#state.globalState.isLoading());

  ngOnEnter(): void {
    this.email.set('');
    this.isErrorEmail.set(false);
  }

  readonly onBack = (): void => this.#navParams.goBack('/authentication-login');

  async gotoSignIn(): Promise<void> {
    await this.#nav.navigateBack('/authentication-login');
  }

  async resetPassword(): Promise<void> {
    if (this.isBusy()) return;
    const email = this.email().trim();
    this.isErrorEmail.set(!isEmail(email));
    if (this.isErrorEmail()) {
      this.#toast.danger(this.email() ? MessageConstants.INVALID_EMAIL_MESSAGE : 'Enter your email address');
      return;
    }
    const sent = await this.#writes.runWrite({
      send: () => this.#users.resetPassword({ email, ...this.#place() }),
      ok: 'Sent. Please check your email and follow the instructions to reset your password, then try sign in again!',
      loader: 'form',
    });
    if (sent) await this.gotoSignIn();
  }

  /** The same address can belong to accounts of several businesses. */
  #place(): object {
    const clientArea = this.#query()?.get('clientArea');
    const { id, name } = this.#state.brand();
    return clientArea ? { client_area: clientArea } : id ? { brand_name: name } : {};
  }
}
