import { Injectable } from '@angular/core';
import { map } from 'rxjs';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel as Client } from '@core/people/client.model';
import { ClientRecurringPaymentModel, PaymentMethodModel, PaymentOnlineModel } from './client-finances.model';

/** A payment that the client has confirmed. */
export interface OwnPayment {
  /** As entered. */
  readonly amount: string;
  /** Identifies the payment, so that a repeated request doesn't pay twice. */
  readonly payment_key: string;
  /** The latest payment the client has seen. */
  readonly newest_payment?: string;
}

/** Payments and payment methods of the signed-in client. */
@Injectable({ providedIn: 'root' })
export class ClientFinancesService extends BaseDataService {
  readonly getClientRecurringPayments = (fields: ServerRecord = {}) =>
    this.hapiGet(Client.OWN_RECURRING_PAYMENTS_REQUEST, fields).pipe(
      map((reply) => ({
        payments: rowsOf<ServerRecord>(reply).map((row) => new ClientRecurringPaymentModel(row)),
      })),
    );
  /** `page` starts at 1. */
  readonly getClientTransactions = (fields: { readonly page: number }) =>
    this.hapiGet(Client.OWN_TRANSACTIONS_REQUEST, fields);
  /** Collects an amount from the stored payment method. */
  readonly saveClientPayment = (payment: OwnPayment) => this.hapiSet(Client.OWN_PAYMENT_REQUEST, payment);
  /** Resumes automatic payments for a membership. */
  readonly collectMembership = (membership_client_id: string, price_seen: number) =>
    this.hapiSet('client_collect_membership', { membership_client_id, price_seen });
  /** Resumes automatic payments for the rest of a package. */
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
