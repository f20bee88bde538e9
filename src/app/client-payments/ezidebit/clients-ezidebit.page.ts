/*
 * Connects the shared client payment page to Ezidebit. `read` fetches the client's data and passes
 * the reply through `successOf`, and `hasStored` and `isCard` then judge that data with
 * `storedMethod`. Rows of payments become transactions in `toPayment`, which adds the provider's
 * own fields to those of the base class. The template puts the payment method inside the shared
 * tabs and gives both components this page.
 */
import { Component } from '@angular/core';
import { map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { successOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { TransactionModel } from '@app/finances/transaction.model';
import type { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { storedMethod } from '../stored-method';
import { PaymentGatewayEzidebitClientSettingsComponent } from './ezidebit-client-settings.component';
import { ezidebitPaymentFields } from './ezidebit-payment-fields';

/** The open client's payment method and payments at Ezidebit. */
@Component({
  selector: 'app-clients-ezidebit',
  imports: [GatewayTabsComponent, PaymentGatewayEzidebitClientSettingsComponent],
  template: `
    <app-gateway-tabs [page]="this">
      <app-payment-gateway-ezidebit-client-settings-component [host]="this" />
    </app-gateway-tabs>
  `,
})
export default class ClientEzidebitPage extends ClientGatewayPage {
  protected readonly gateway = Gateway.EZIDEBIT;
  protected readonly hasStored = (data: ServerRecord) => storedMethod(data) !== null;
  /**
   * Without a stored method the optional chaining gives undefined, so the answer is false, as it
   * is for a bank account.
   */
  protected override readonly isCard = (data: ServerRecord) =>
    storedMethod(data)?.type === Gateway.CREDIT_CARD;
  protected readonly read = (gateways: PaymentGatewayService, clientId: string) =>
    gateways.getClientEzidebit(clientId).pipe(map(successOf));

  /**
   * The order of the spreads matters: where both have a field, such as the status, the one from
   * `ezidebitPaymentFields` replaces the one from the base method.
   */
  protected override toPayment(row: ServerRecord, client: ClientModel): TransactionModel {
    return new TransactionModel({ ...super.toPayment(row, client), ...ezidebitPaymentFields(row) });
  }
}
