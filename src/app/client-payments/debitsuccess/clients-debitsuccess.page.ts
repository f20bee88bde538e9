/*
 * Fills in what `ClientGatewayPage` needs to show a client at Debitsuccess: how to read the data,
 * how to find a stored method or a card in it, and how to turn a payment row into a transaction.
 * Reading the client's data also starts loading the client's other accounts, so the two are
 * refreshed together. The template passes those accounts and the payment categories to the
 * integration component, which sits inside the tabs and also gets this page as its host.
 */
import { Component, inject, signal } from '@angular/core';
import { lastValueFrom, map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { Choices } from '@core/data/choices';
import { rowsOf, successOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { PaymentCategoryModel } from '@app/finances/payment-category.model';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { TransactionModel } from '@app/finances/transaction.model';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientGatewayPage } from '../client-gateway-page';
import { GatewayTabsComponent } from '../gateway-tabs.component';
import { ClientsDebitsuccessIntegrationComponent } from './clients-debitsuccess-integration.component';
import { debitsuccessMethod, subAccount } from './debitsuccess-record';

/** The open client's account and payments at Debitsuccess. */
@Component({
  selector: 'app-clients-debitsuccess',
  imports: [ClientsDebitsuccessIntegrationComponent, GatewayTabsComponent],
  template: `
    <app-gateway-tabs [page]="this">
      <app-clients-debitsuccess-integration-component
        [host]="this"
        [subAccounts]="subAccounts"
        [categories]="categories"
      />
    </app-gateway-tabs>
  `,
})
export default class ClientDebitsuccessPage extends ClientGatewayPage {
  readonly #categories = inject(PaymentCategoryService);
  readonly #requests = inject(PaymentGatewayService);
  /**
   * The id of the client that the last `read` was for. It lets `read` tell a repeated request from
   * a change of client.
   */
  readonly #accountsOf = signal('');

  protected readonly gateway = Gateway.DEBITSUCCESS;
  override readonly hasRecurring = false;
  /**
   * The `false` has no effect here: `debitsuccessMethod` returns null before it looks at that
   * flag, so only the stored data decides.
   */
  protected readonly hasStored = (data: ServerRecord) => debitsuccessMethod(data, false) !== null;
  protected override readonly isCard = (data: ServerRecord) =>
    debitsuccessMethod(data, false)?.type === Gateway.CREDIT_CARD;
  /**
   * The ids must be compared before the new one is stored, or each client would look like the same
   * one. Reading '7' twice calls `load` the second time, and reading '8' after that calls `renew`.
   * The accounts aren't awaited, so the client's own data doesn't wait for them. `subAccounts` is
   * declared further down, so this must not be called while the fields are still being set.
   */
  protected readonly read = (gateways: PaymentGatewayService, clientId: string) => {
    const isSameClient = clientId === this.#accountsOf();
    this.#accountsOf.set(clientId);
    void (isSameClient ? this.subAccounts.load() : this.subAccounts.renew());
    return gateways.getClientDebitsuccess(clientId).pipe(map(successOf));
  };

  protected readonly categories = new Choices('payment categories', async () => [
    new PaymentCategoryModel(PaymentCategoryModel.DEFAULT_CATEGORY),
    ...(await this.#categories.getAllWithRemoved()),
  ]);
  /** Loaded together with the provider's data about the client. */
  protected readonly subAccounts = new Choices('other accounts', async () =>
    rowsOf<ServerRecord>(
      await lastValueFrom(this.#requests.getClientDebitsuccessSubAccounts(this.client().id)),
    ).map(subAccount),
  );

  protected override async onClientEnter(): Promise<void> {
    await Promise.all([super.onClientEnter(), this.categories.load()]);
  }

  /**
   * The three fields come after the spread, so the row's values replace those of the base method,
   * even where the row has none and they are undefined.
   */
  protected override toPayment(row: ServerRecord, client: ClientModel): TransactionModel {
    const { status, status_tooltip, notes } = row;
    return new TransactionModel({ ...super.toPayment(row, client), status, status_tooltip, notes });
  }
}
