import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { ezidebitPaymentFields } from '@app/client-payments/ezidebit/ezidebit-payment-fields';
import { toPaymentFields } from '@app/client-payments/payment-fields';
import { TransactionModel } from '@app/finances/transaction.model';

/** A payment collected by a provider, with the provider's own status and refunds. */
export const gatewayTransaction = (row: ServerRecord, client: ClientModel): TransactionModel =>
  new TransactionModel({ ...toPaymentFields(row, client), ...ezidebitPaymentFields(row) });
