import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { LoginResult } from '@core/session/login-result';
import { UserModel } from '@core/session/user.model';
import { UserSignInModel } from '@core/session/user-sign-in.model';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { WhoAreYouModal } from './who-are-you/who-are-you.modal';

/** How long to show the success message before signing in, as the next message replaces it. */
const MESSAGE_TIME = 1000;

interface Targets {
  /** The page in a branded app, which is only for clients. */
  readonly brand: string;
  readonly client: string;
  readonly trainer: string;
}

/** Navigates from the sign-in pages to sign-up and password reset, and signs in to new accounts. */
@Injectable({ providedIn: 'root' })
export class SignUpNavigation {
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #modals = inject(ModalService);
  readonly #nav = inject(NavController);
  readonly #toast = inject(ToastService);
  readonly #users = inject(UserService);

  gotoSignUp(): Promise<void> {
    return this.#go({
      brand: '/client-signup',
      client: '/trainer-info-confirm',
      trainer: '/authentication-register',
    });
  }

  gotoPasswordReset(): Promise<void> {
    return this.#go({
      brand: '/authentication-password-reset',
      client: '/authentication-password-reset-area',
      trainer: '/authentication-password-reset',
    });
  }

  /** Signs in to a new account. For clients, `businessId` is the id of the chosen business or location. */
  async signIn(email: string, password: string, businessId?: string): Promise<void> {
    await this.#loader.during(() => new Promise((done) => setTimeout(done, MESSAGE_TIME)));
    const user = new UserSignInModel({ email, password });
    await this.#users.login(
      (reply) =>
        reply.error
          ? this.#openLogin(reply.message)
          : this.#users.handleAfterLogin((reply.result ?? {}) as LoginResult, user, Boolean(businessId)),
      user,
      // Overrides the brand's id, which `login` would send, as a new business doesn't belong to the brand.
      { diff_account_id: businessId },
      () => this.#openLogin(),
    );
  }

  /** Opens the login page, as submitting the form again would fail: the account already exists. */
  async #openLogin(error?: string): Promise<void> {
    await this.#nav.navigateRoot('/authentication-login');
    if (error) this.#toast.danger(error);
    else this.#toast.info('Your account has been created. Please sign in.');
  }

  async #go({ brand, client, trainer }: Targets): Promise<void> {
    const { id, name } = this.#state.brand();
    if (id && name?.toLowerCase() !== UserModel.DEFAULT_BRAND_NAME) {
      await this.#nav.navigateForward(brand, { queryParams: { ptid: id } });
      return;
    }
    const choice = await this.#modals.openModal(WhoAreYouModal, {}, 'modal-popup');
    if (choice?.isSubmit) await this.#nav.navigateForward(choice.isClient ? client : trainer);
  }
}
