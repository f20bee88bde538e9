import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { toldByEzidebit } from '@app/client-payments/ezidebit/told-by-ezidebit';
import { toldPayment } from '@app/client-payments/told-payment';
import { TransactionModel } from '@app/finances/transaction.model';

/** A payment that a provider has taken, for its client: how it went, and what was given back, the provider knows best. */
export const toldByGateway = (row: ServerRecord, client: ClientModel): TransactionModel =>
  new TransactionModel({ ...toldPayment(row, client), ...toldByEzidebit(row) });
