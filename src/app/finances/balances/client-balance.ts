import { ClientModel } from '@core/people/client.model';
import type { BalanceModel } from '../balance.model';

export type ClientBalance = BalanceModel & { readonly client: ClientModel };

/** The cached list of clients may be older than the balances, and lack a client. */
export const withClient = (balance: BalanceModel): ClientBalance =>
  hasClient(balance)
    ? balance
    : { ...balance, client: new ClientModel({ id: balance.client_id, full_name: 'Unknown client' }) };

const hasClient = (balance: BalanceModel): balance is ClientBalance => Boolean(balance.client);
