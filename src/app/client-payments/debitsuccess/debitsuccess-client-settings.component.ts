/*
 * Shows and changes the payment method that the host page has read from Debitsuccess. `method` and
 * `settings` are both computed from the host's settings, so they follow when the host reads again.
 * Neither `edit` nor `remove` changes them directly: `edit` opens the provider's form and then
 * reloads the host's stored data, and `remove` hands its request and messages to `removeMethod` of
 * the base class.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  chevronDownOutline,
  chevronUpOutline,
  createOutline,
  swapHorizontalOutline,
  trashOutline,
} from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { codeBefore } from '@core/people/phone';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { debitsuccessForm } from '@app/gateways/client-gateway-settings';
import { DebitSettings } from '../debit-settings';
import { PaymentCardComponent } from '../payment-card.component';
import { debitsuccessMethod } from './debitsuccess-record';

// Icons are registered by name when the module loads, so that `ion-icon` can find them by the time
// the template is drawn.
addIcons({ chevronDownOutline, chevronUpOutline, createOutline, swapHorizontalOutline, trashOutline });

/**
 * A client's payment method at Debitsuccess, for the business and for the client. Other details about the
 * client's account go inside.
 */
@Component({
  selector: 'app-payment-gateway-debitsuccess-client-settings-component',
  imports: [IonIcon, ListFrameComponent, PaymentCardComponent, PlainDirective, SafePipe],
  templateUrl: './debitsuccess-client-settings.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaymentGatewayDebitsuccessClientSettingsComponent extends DebitSettings {
  readonly #user = inject(StateService).globalState.user;

  /** Whether it is in the client's own list of recurring payments, where nothing can be added. */
  readonly isClientRecurring = input(false);

  protected readonly isShowBilling = signal(false);
  /**
   * The same data can give different details here: until the provider has confirmed the method,
   * the holder and the number are blank unless this is the client's app.
   */
  protected readonly method = computed(() => debitsuccessMethod(this.host().settings(), this.isClientApp));
  protected readonly settings = computed(() => debitsuccessForm(this.host().settings()));
  /**
   * If `codeBefore` gives an empty text, `trim` removes the space that would otherwise stand
   * before the number.
   */
  protected readonly mobile = (phone: string): string =>
    `${codeBefore(phone, this.#user().dial_code)} ${phone}`.trim();

  /**
   * Without a method the form opens for adding, otherwise for changing the current settings. The
   * reload happens only if the form returns a truthy result, so closing it without one causes no
   * request.
   */
  protected async edit(): Promise<void> {
    const stored = await this.gateways.openForm(Gateway.DEBITSUCCESS, {
      clientId: this.host().client().id,
      settings: this.settings(),
      isAdd: !this.method(),
      type: this.type(),
    });
    if (stored) await this.host().stored.reload();
  }

  /**
   * The id is taken before `removeMethod` starts, so `send` uses the client for whom the removal
   * was asked, even if the host moves on to another one.
   */
  protected remove(): Promise<void> {
    const { id } = this.host().client();
    return this.removeMethod({
      send: () => this.gateways.deleteClientDebitsuccess(id),
      ok: 'Debitsuccess has been removed successfully',
      refused: 'Unable to remove debitsuccess',
    });
  }
}
