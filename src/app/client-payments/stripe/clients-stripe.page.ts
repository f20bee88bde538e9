import { Component, inject } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { seesMoney } from '@app/clients/client-rights';
import { TransactionListComponent } from '@app/finances/transaction-list/transaction-list.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { hasCards } from './stored-cards';
import { PaymentGatewayStripeClientSettingsComponent } from './stripe-client-settings.component';

const TABS = [
  { key: 'settings', title: 'Settings' },
  { key: 'payments', title: 'Card payments' },
] as const;

/** The open client's cards, and what was taken from them. */
@Component({
  selector: 'app-clients-stripe',
  imports: [PaymentGatewayStripeClientSettingsComponent, SegmentComponent, TransactionListComponent],
  template: `
    @if (client().force_clientpay_type) {
      <app-segment
        [isSwitch]="true"
        [options]="tabs"
        [chosen]="tab()"
        (chosenChange)="openTab($event ?? 'settings')"
      />
    }
    @if (tab() === 'payments') {
      <app-transaction-list
        [list]="payments"
        [client]="client()"
        text="No card payments found"
        [onlyPayments]="true"
        [viewOnly]="!seesMoney"
        [addable]="isAllowAddPayment"
        [showStatus]="true"
        [isHideReceipt]="true"
        (update)="onMoneyChange()"
      />
    } @else {
      <app-payment-gateway-stripe-client-settings-component
        [list]="stored"
        [settings]="settings()"
        [clientId]="client().id"
        [clientFirst]="client().first ?? ''"
        [clientLast]="client().last ?? ''"
        [isAllowAddPayment]="isAllowAddPayment"
        (addPayment)="addPayment()"
      />
    }
  `,
  styles: `
    app-segment {
      border-bottom: var(--hairline) solid var(--line);
    }
  `,
})
export default class ClientStripePage extends ClientGatewayPage {
  readonly #gateways = inject(PaymentGatewayService);
  protected readonly gateway = Gateway.STRIPE;
  protected readonly seesMoney = seesMoney();
  protected readonly tabs = TABS;
  protected readonly hasStored = hasCards;
  protected readonly read = (clientId: string) => this.#gateways.getClientStripe(clientId);
}
