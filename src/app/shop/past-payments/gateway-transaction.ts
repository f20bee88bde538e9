import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { ezidebitPaymentFields } from '@app/client-payments/ezidebit/ezidebit-payment-fields';
import { toPaymentFields } from '@app/client-payments/payment-fields';
import { TransactionModel } from '@app/finances/transaction.model';

/** A payment that a provider has taken, for its client: how it went, and what was given back, the provider knows best. */
export const gatewayTransaction = (row: ServerRecord, client: ClientModel): TransactionModel =>
  new TransactionModel({ ...toPaymentFields(row, client), ...ezidebitPaymentFields(row) });
