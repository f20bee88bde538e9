import { Injectable } from '@angular/core';
import { map } from 'rxjs';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel as Client } from '@core/people/client.model';
import { ClientRecurringPaymentModel, PaymentMethodModel, PaymentOnlineModel } from './client-finances.model';

/** What a client has said yes to. */
export interface OwnPayment {
  /** As typed. */
  readonly amount: string;
  /** Names the yes: sent again it is the same payment. */
  readonly payment_key: string;
  /** The newest payment that the client has seen. */
  readonly newest_payment?: string;
}

/** What the signed-in client pays, and with what. */
@Injectable({ providedIn: 'root' })
export class ClientFinancesService extends BaseDataService {
  readonly getClientRecurringPayments = (fields: ServerRecord = {}) =>
    this.hapiGet(Client.OWN_RECURRING_PAYMENTS_REQUEST, fields).pipe(
      map((reply) => ({
        payments: rowsOf<ServerRecord>(reply).map((row) => new ClientRecurringPaymentModel(row)),
      })),
    );
  /** `page` is from 1. */
  readonly getClientTransactions = (fields: { readonly page: number }) =>
    this.hapiGet(Client.OWN_TRANSACTIONS_REQUEST, fields);
  /** Takes an amount from what the client has stored. */
  readonly saveClientPayment = (payment: OwnPayment) => this.hapiSet(Client.OWN_PAYMENT_REQUEST, payment);
  /** From now on a membership that was paid by itself once is so again. */
  readonly collectMembership = (membership_client_id: string, price_seen: number) =>
    this.hapiSet('client_collect_membership', { membership_client_id, price_seen });
  /** The same for what is left to pay of a package. */
  readonly collectPackage = (package_client_id: string, price_seen: number) =>
    this.hapiSet('client_collect_package', { package_client_id, price_seen });
  readonly getClientPaymentTypes = (fields: ServerRecord = { cid: '' }) =>
    this.hapiGet(Client.OWN_PAYMENT_TYPES_REQUEST, { offset: 0, limit: 20, ...fields }).pipe(
      map(rowsOf<ServerRecord>),
    );
  readonly getPaymentOnline = () =>
    this.hapiGet(Client.PAYMENT_ONLINE).pipe(map((reply) => new PaymentOnlineModel(payloadOf(reply))));
  readonly getPaymentMethods = () =>
    this.hapiGet(PaymentGatewayConstants.CLIENT_PAYMETHODS_REQUEST).pipe(
      map((reply) => new PaymentMethodModel(payloadOf<ServerRecord>(reply)['paymethod_data'] ?? {})),
    );
}
