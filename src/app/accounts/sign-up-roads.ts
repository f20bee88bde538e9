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

/** The greeting after the sign-in takes the place of the good news, which somebody should have read by then. */
const GOOD_NEWS_TIME = 1000;

interface Roads {
  /** For the app of one business: its clients are the only ones to come. */
  readonly brand: string;
  readonly client: string;
  readonly trainer: string;
}

/** The ways from the sign-in pages to a new account and to a new password, and from a new account into the app. */
@Injectable({ providedIn: 'root' })
export class SignUpRoads {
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

  /** Signs in who has just been told of a new account. A client's is with the business or location that was chosen. */
  async enter(email: string, password: string, place?: string): Promise<void> {
    await this.#loader.during(() => new Promise((done) => setTimeout(done, GOOD_NEWS_TIME)));
    const user = new UserSignInModel({ email, password });
    await this.#users.login(
      (reply) =>
        reply.error
          ? this.#leaveForLogin(reply.message)
          : this.#users.handleAfterLogin((reply.result ?? {}) as LoginResult, user, Boolean(place)),
      user,
      // Instead of the app's brand, which a new business has nothing to do with.
      { diff_account_id: place },
      () => this.#leaveForLogin(),
    );
  }

  /** The account is there: another try of the form would find its address taken. */
  async #leaveForLogin(refusal?: string): Promise<void> {
    await this.#nav.navigateRoot('/authentication-login');
    if (refusal) this.#toast.danger(refusal);
    else this.#toast.info('Your account has been created. Please sign in.');
  }

  async #go({ brand, client, trainer }: Roads): Promise<void> {
    const { id, name } = this.#state.brand();
    if (id && name?.toLowerCase() !== UserModel.DEFAULT_BRAND_NAME) {
      await this.#nav.navigateForward(brand, { queryParams: { ptid: id } });
      return;
    }
    const choice = await this.#modals.openModal(WhoAreYouModal, {}, 'modal-popup');
    if (choice?.isSubmit) await this.#nav.navigateForward(choice.isClient ? client : trainer);
  }
}
