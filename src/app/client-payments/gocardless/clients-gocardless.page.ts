import { Component, inject } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { PaymentGatewayGocardlessClientSettingsComponent } from './gocardless-client-settings.component';

/** The open client's mandate, and what was taken by it. */
@Component({
  selector: 'app-clients-gocardless',
  imports: [GatewayTabsComponent, PaymentGatewayGocardlessClientSettingsComponent],
  template: `
    <app-gateway-tabs
      method="bank"
      [client]="client()"
      [tab]="tab()"
      [payments]="payments"
      (open)="openTab($event)"
      (update)="onMoneyChange()"
    >
      <app-payment-gateway-gocardless-client-settings-component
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
export default class ClientGocardlessPage extends ClientGatewayPage {
  readonly #gateways = inject(PaymentGatewayService);
  protected readonly gateway = Gateway.GOCARDLESS;
  protected readonly hasStored = ({ gocardless_info }: ServerRecord) => Boolean(gocardless_info);
  protected readonly read = (clientId: string) => this.#gateways.getClientGoCardless(clientId);
}
