/*
 * Shows the payment method that the host page has read from Ezidebit, with the fees that apply to
 * its type, and lets it be changed or removed. All that is shown is computed from the host's
 * settings, so a change appears once the host has read its data again. `edit` asks the host for
 * that after the form has stored something, and `remove` leaves the sending and the messages to
 * the base class.
 */
import { Component, computed } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, swapHorizontalOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ezidebitForm } from '@app/gateways/client-gateway-settings';
import { DebitSettings } from '../debit-settings';
import { PaymentCardComponent } from '../payment-card.component';
import { storedMethod } from '../stored-method';

addIcons({ createOutline, swapHorizontalOutline, trashOutline });

/** A client's payment method at Ezidebit, for the business and for the client. */
@Component({
  selector: 'app-payment-gateway-ezidebit-client-settings-component',
  imports: [IonIcon, ListFrameComponent, PaymentCardComponent, PlainDirective],
  templateUrl: './ezidebit-client-settings.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaymentGatewayEzidebitClientSettingsComponent extends DebitSettings {
  protected readonly method = computed(() => storedMethod(this.host().settings()));
  protected readonly settings = computed(() => ezidebitForm(this.host().settings()));
  /**
   * Exactly one set of fees is given: those for cards if the type is a credit card, and those for
   * debits for any other type.
   */
  protected readonly fees = computed(() => {
    const { creditCardFees, debitFees } = this.settings();
    return this.type() === Gateway.CREDIT_CARD ? creditCardFees : debitFees;
  });

  /**
   * The form also needs the client's name, where a missing part is sent as an empty text. `isAdd`
   * is true only while no method is stored. A form closed without a result leaves the host's data
   * as it is.
   */
  protected async edit(): Promise<void> {
    const { id, first, last } = this.host().client();
    const stored = await this.gateways.openForm(Gateway.EZIDEBIT, {
      clientId: id,
      clientFirst: first ?? '',
      clientLast: last ?? '',
      settings: this.settings(),
      isAdd: !this.method(),
      type: this.type(),
    });
    if (stored) await this.host().stored.reload();
  }

  /**
   * The id is fixed when removal is asked for, so a later change of the host's client can't
   * redirect the request.
   */
  protected remove(): Promise<void> {
    const { id } = this.host().client();
    return this.removeMethod({
      send: () => this.gateways.deleteClientEzidebit(id),
      ok: 'Ezidebit has been removed successfully',
      refused: 'Unable to remove Ezidebit',
    });
  }
}
