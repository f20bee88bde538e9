/*
 * Signs the user in with an email and password, or through a sign-on page if the brand has enabled
 * that. The password path checks both inputs, sends them through UserService and passes a
 * successful result to handleAfterLogin. The sign-on path first requests the page's address, then
 * watches that page until findSsoToken returns a token, and logs in with the token instead of a
 * user. Both paths end in handleAfterLogin, but report their errors differently: in the form, or
 * as a toast.
 */
import { Component, DestroyRef, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, finalize, map, take, tap } from 'rxjs';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from '@core/ui/first-icons';
import type { Reply } from '@core/data/reply';
import { PageBrowser, WindowBlocked } from '@core/device/page-browser';
import { ToastService } from '@core/feedback/toast.service';
import { FormattedDirective } from '@core/pipes/formatted.directive';
import type { LoginResult } from '@core/session/login-result';
import { UserSignInModel } from '@core/session/user-sign-in.model';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FieldComponent } from '@core/ui/field/field.component';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';
import { SignUpNavigation } from '../sign-up-navigation';
import { findSsoToken } from './sso-token';

// Runs when the module loads, so that the icon is registered by name before the template needs it.
addIcons({ alertCircleOutline });

const LOGIN_FAILED =
  'Sorry, your email & password were incorrect or your account is not active. Please try again.';

/** Sign-in with email and password, or on the brand's own sign-on page. */
@Component({
  selector: 'app-authentication-login',
  imports: [FieldComponent, IonIcon, SignInFrameComponent, FormattedDirective],
  templateUrl: './authentication-login.page.html',
  styleUrl: './authentication-login.page.css',
})
export default class AuthenticationLoginPage {
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #browser = inject(PageBrowser);
  readonly #toast = inject(ToastService);
  readonly #navigation = inject(SignUpNavigation);
  readonly #destroyed = inject(DestroyRef);

  /** Read these inputs directly, without a copy: they include values filled in by the phone, and are cleared afterwards. */
  private readonly email = viewChild<ElementRef<HTMLInputElement>>('email');
  private readonly password = viewChild<ElementRef<HTMLInputElement>>('password');

  protected readonly brand = this.#state.brand;
  /**
   * Follows the app's shared loading state, so a request started elsewhere also counts as busy.
   */
  protected readonly isBusy = computed(() => this.#state.globalState.isLoading());
  /** Whether the email or the password was missing in the last attempt. */
  protected readonly isError = signal(false);
  protected readonly errors = new FieldErrors<'email' | 'password'>();
  /**
   * The message about the last refused login. Empty means that there is none.
   */
  protected readonly serverError = signal('');

  readonly login = async (): Promise<void> => {
    // Ignores a second submit while a request is running.
    if (this.isBusy()) return;
    if (this.brand().isSsoLoginEnabled) return this.onSsoLogin();
    const email = this.email()?.nativeElement.value.trim() ?? '';
    // Unlike the email, the password isn't trimmed, as spaces may be part of it.
    const password = this.password()?.nativeElement.value ?? '';
    this.serverError.set('');
    this.errors.clear();
    if (!email) this.errors.mark('email');
    if (!password) this.errors.mark('password');
    // Set on each attempt that gets this far, so a corrected form also resets the error of the
    // previous one.
    this.isError.set(!this.errors.isClean);
    if (this.isError()) return;
    const user = new UserSignInModel({ email, password, rememberme: true });
    await this.#users.login(
      (reply) => this.onLoginSuccess(reply, user),
      user,
      null,
      () => this.onLoginError(),
    );
  };

  async onLoginSuccess(reply: Reply | null, user: UserSignInModel): Promise<void> {
    // The password is cleared whatever the reply says. The email stays until the sign-in has been
    // handled, so after a refusal the user only has to retype the password.
    this.#clear(this.password());
    // A missing reply, or an error without a message, falls back to LOGIN_FAILED.
    if (!reply || reply.error) return this.serverError.set(reply?.message || LOGIN_FAILED);
    await this.#users.handleAfterLogin((reply.result ?? {}) as LoginResult, user);
    this.#clear(this.email());
  }

  onLoginError(): void {
    this.#clear(this.password());
  }

  onSsoLogin(): void {
    const { globalState } = this.#state;
    if (globalState.isLoadingScreen()) return;
    // Called before the request and not in its reply, because browsers may block a window that
    // isn't opened directly by the user's action.
    this.#browser.prepare();
    // The call to begin happens right here, while the pipe is built. Only the function it returns
    // is left to finalize, which runs it on success, on failure and on unsubscribing.
    this.#users
      .ssoLogin()
      .pipe(finalize(globalState.begin()))
      .subscribe({
        next: (reply) => {
          const { success, sso_url_redirect } = this.#users.stripData<Record<string, string>>(
            reply,
            reply.message,
            {},
          );
          // An invalid address opens nothing, and shows an error below.
          this.#watchSignOn((success && sso_url_redirect) || '');
        },
        // Releases what prepare started, as no page will be watched.
        error: () => this.#browser.giveUp(),
      });
  }

  async onSsoLoginSucess(reply: Reply | null): Promise<void> {
    if (reply && !reply.error) return this.#users.handleAfterLogin((reply.result ?? {}) as LoginResult);
    this.#toast.danger('Sorry, something went wrong. Cannot login with SSO account.');
  }

  gotoSignUp(): Promise<void> {
    return this.#navigation.gotoSignUp();
  }

  gotoPasswordReset(): Promise<void> {
    // Hide the old error when the user returns with a new password.
    this.serverError.set('');
    return this.#navigation.gotoPasswordReset();
  }

  /** Watches the sign-on page until its address contains the token, then signs in. */
  #watchSignOn(page: string): void {
    // An undefined token means that the user is still signing on, and is dropped by the filter.
    // Null shows a toast but keeps the watch running, so the user can try again on the same page.
    // The first string ends the watch through take(1), so later addresses can't start a second
    // login. Leaving this page ends it too.
    this.#browser
      .watch(page, { header: 'Sign in with SSO account', page: 'the sign-in page' })
      .pipe(
        map(findSsoToken),
        tap((token) => {
          if (token === null)
            this.#toast.danger('Unable to login - incorrect or expired session token. Please try again.');
        }),
        filter((token) => typeof token === 'string'),
        take(1),
        takeUntilDestroyed(this.#destroyed),
      )
      .subscribe({
        // There is no user model here, so null is passed and the token goes in the extra fields.
        next: (token) =>
          void this.#users.login((reply) => this.onSsoLoginSucess(reply), null, { sso_auth_token: token }),
        error: (error: unknown) => {
          // A blocked window isn't an incorrect address, so it doesn't get this message.
          if (!(error instanceof WindowBlocked)) this.#toast.danger('Incorrect SSO URL');
        },
      });
  }

  #clear(field?: ElementRef<HTMLInputElement>): void {
    if (field) field.nativeElement.value = '';
  }
}
