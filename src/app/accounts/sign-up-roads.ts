import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { ModalService } from '@core/feedback/modal.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { WhoAreYouModal } from './who-are-you/who-are-you.modal';

interface Roads {
  /** For the app of one business: its clients are the only ones to come. */
  readonly brand: string;
  readonly client: string;
  readonly trainer: string;
}

/** The ways from the sign-in pages to a new account and to a new password. */
@Injectable({ providedIn: 'root' })
export class SignUpRoads {
  readonly #state = inject(StateService);
  readonly #modals = inject(ModalService);
  readonly #nav = inject(NavController);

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
