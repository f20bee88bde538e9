import { clientsFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import { formerClients } from './former-clients.ts';
import { balanceOf, ledgers, pendingIn } from './ledger.ts';

interface Balance {
  readonly client_id: string;
  readonly name: string;
  /** The client was removed, but still has a balance. */
  readonly isFormer: boolean;
  /** Positive for a credit, negative for an amount due, as in `balanceOf`. */
  readonly balance: number;
  readonly pending: number;
}

/** Sorts by name, but starts with those who owe something, as "Outstanding" opens the list. */
export const owingFirst = (a: Balance, b: Balance): number =>
  Number(b.balance < 0) - Number(a.balance < 0) || a.name.localeCompare(b.name, 'en');

/** The balances of all accounts visible to the user. A family has a single account. */
export function balances(context: Context): Balance[] {
  const [ledgerFor, isVisible] = [ledgers(context), clientVisibilityTest(context)];
  const clients = clientsFor(context).filter(({ parent_family_account_id: parent }) => !parent);
  const former = formerClients(context).where(({ client_id }) => isVisible(client_id));
  return [
    ...clients.map((client) => ({ client_id: client.id, name: fullName(client), isFormer: false })),
    ...former.map((client) => ({ client_id: client.client_id, name: fullName(client), isFormer: true })),
  ]
    .map((account) => {
      const ledger = ledgerFor(account.client_id);
      return { ...account, balance: balanceOf(ledger), pending: pendingIn(ledger.payments) };
    })
    .filter(({ isFormer, balance }) => !isFormer || balance !== 0);
}
