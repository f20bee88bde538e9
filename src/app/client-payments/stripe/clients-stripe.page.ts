import { Component, inject } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { hasCards } from './stored-cards';
import { PaymentGatewayStripeClientSettingsComponent } from './stripe-client-settings.component';

/** The open client's cards, and what was taken from them. */
@Component({
  selector: 'app-clients-stripe',
  imports: [GatewayTabsComponent, PaymentGatewayStripeClientSettingsComponent],
  template: `
    <app-gateway-tabs
      method="card"
      [client]="client()"
      [tab]="tab()"
      [payments]="payments"
      (open)="openTab($event)"
      (update)="onMoneyChange()"
    >
      <app-payment-gateway-stripe-client-settings-component
        [list]="stored"
        [settings]="settings()"
        [clientId]="client().id"
        [clientFirst]="client().first ?? ''"
        [clientLast]="client().last ?? ''"
        [isAllowAddPayment]="isAllowAddPayment"
        (addPayment)="addPayment()"
      />
    </app-gateway-tabs>
  `,
})
export default class ClientStripePage extends ClientGatewayPage {
  readonly #gateways = inject(PaymentGatewayService);
  protected readonly gateway = Gateway.STRIPE;
  protected readonly hasStored = hasCards;
  protected readonly read = (clientId: string) => this.#gateways.getClientStripe(clientId);
}
