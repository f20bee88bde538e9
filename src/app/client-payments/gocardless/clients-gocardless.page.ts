/*
 * Fills in what the base page leaves open for GoCardless: the gateway key, the request for the
 * client's data and the test for a stored mandate. The template hands the page itself to the tabs
 * and, as `host`, to the settings component, so both work on the same loaded data.
 */
import { Component } from '@angular/core';
import { map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { TransactionModel } from '@app/finances/transaction.model';
import type { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { PaymentGatewayGocardlessClientSettingsComponent } from './gocardless-client-settings.component';

/** The open client's GoCardless mandate, and the payments collected with it. */
@Component({
  selector: 'app-clients-gocardless',
  imports: [GatewayTabsComponent, PaymentGatewayGocardlessClientSettingsComponent],
  template: `
    <app-gateway-tabs [page]="this">
      <app-payment-gateway-gocardless-client-settings-component [host]="this" />
    </app-gateway-tabs>
  `,
})
export default class ClientGocardlessPage extends ClientGatewayPage {
  protected readonly gateway = Gateway.GOCARDLESS;
  override readonly method = 'bank';
  /**
   * A missing, null or otherwise falsy `gocardless_info` counts as no mandate.
   */
  protected readonly hasStored = ({ gocardless_info }: ServerRecord) => Boolean(gocardless_info);
  protected readonly read = (gateways: PaymentGatewayService, clientId: string) =>
    gateways.getClientGoCardless(clientId).pipe(map(payloadOf<ServerRecord>));

  /** Only the provider knows the status of a direct debit, and whether it is a payment. */
  protected override toPayment(row: ServerRecord, client: ClientModel): TransactionModel {
    // Both values are spread after the base fields, so the row's own ones win. If the row lacks
    // them, they are set to undefined over whatever the base gave.
    const { is_payment, status_tooltip } = row;
    return new TransactionModel({ ...super.toPayment(row, client), is_payment, status_tooltip });
  }
}
