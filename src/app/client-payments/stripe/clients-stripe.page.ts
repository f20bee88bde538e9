/*
 * Ties a client's Stripe data to the shared gateway page. The page passes itself to the tabs as
 * `page` and to the card settings as `host`, so both work on the same instance. The class only
 * supplies what differs for Stripe, and `ClientGatewayPage` is the base that it completes.
 */
import { Component } from '@angular/core';
import { map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { hasCards } from '@app/gateways/stripe/stored-cards';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { PaymentGatewayStripeClientSettingsComponent } from './stripe-client-settings.component';

/** The open client's cards and payments at Stripe. */
@Component({
  selector: 'app-clients-stripe',
  imports: [GatewayTabsComponent, PaymentGatewayStripeClientSettingsComponent],
  template: `
    <app-gateway-tabs [page]="this">
      <app-payment-gateway-stripe-client-settings-component [host]="this" />
    </app-gateway-tabs>
  `,
})
export default class ClientStripePage extends ClientGatewayPage {
  protected readonly gateway = Gateway.STRIPE;
  protected readonly hasStored = hasCards;
  /**
   * Takes the service and the client as arguments and passes on the payload of the reply instead
   * of the whole reply.
   */
  protected readonly read = (gateways: PaymentGatewayService, clientId: string) =>
    gateways.getClientStripe(clientId).pipe(map(payloadOf<ServerRecord>));
}
