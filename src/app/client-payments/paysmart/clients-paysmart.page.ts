/*
 * Adapts the base page to Paysmart by supplying the request, the page options and the tests on the
 * loaded data. Those tests read the data through the same `paysmartRecord` as the integration
 * component, so page and component agree on whether a method is stored. The page itself is the
 * component's host.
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
import { ClientsPaysmartIntegrationComponent } from './clients-paysmart-integration.component';
import { paysmartRecord } from './paysmart-record';

/** The open client's recurring payment and past payments at Paysmart. */
@Component({
  selector: 'app-clients-paysmart',
  imports: [ClientsPaysmartIntegrationComponent, GatewayTabsComponent],
  template: `
    <app-gateway-tabs [page]="this">
      <app-clients-paysmart-integration-component [host]="this" />
    </app-gateway-tabs>
  `,
})
export default class ClientPaysmartPage extends ClientGatewayPage {
  protected readonly gateway = Gateway.PAYSMART;
  override readonly settingsTitle = 'Integration';
  /**
   * The recurring payment is managed in the integration component that this page hosts.
   */
  override readonly hasRecurring = false;
  override readonly hasNewPayment = false;
  protected readonly hasStored = (data: ServerRecord) => paysmartRecord(data).method !== null;
  /**
   * Without a stored method the optional chain gives undefined, which doesn't equal the card type,
   * so the answer is false.
   */
  protected override readonly isCard = (data: ServerRecord) =>
    paysmartRecord(data).method?.type === Gateway.CREDIT_CARD;
  protected readonly read = (gateways: PaymentGatewayService, clientId: string) =>
    gateways.getClientPaysmart(clientId).pipe(map(successOf));

  protected override toPayment(row: ServerRecord, client: ClientModel): TransactionModel {
    // Only the tooltip is taken from the row here. `is_payment` keeps the value that the base
    // method gives it, unlike on the GoCardless page.
    const { status_tooltip } = row;
    return new TransactionModel({ ...super.toPayment(row, client), status_tooltip });
  }
}
