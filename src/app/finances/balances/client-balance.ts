import { ClientModel } from '@core/people/client.model';
import type { BalanceModel } from '../balance.model';

export type ClientBalance = BalanceModel & { readonly client: ClientModel };

/** The phone's list of clients can be older than the balances. */
export const withClient = (balance: BalanceModel): ClientBalance =>
  hasClient(balance)
    ? balance
    : { ...balance, client: new ClientModel({ id: balance.client_id, full_name: 'Unknown client' }) };

const hasClient = (balance: BalanceModel): balance is ClientBalance => Boolean(balance.client);

/** Whether the name has all characters of the text in their order, with others between them or not: "JS" finds John Smith. */
export function hasInOrder(name: string, text: string): boolean {
  let from = 0;
  return [...text].every((character) => {
    const at = name.indexOf(character, from);
    from = at + character.length;
    return at >= 0;
  });
}
