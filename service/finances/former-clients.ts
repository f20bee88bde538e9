import { addMoney } from '../../src/app/core/records/money.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Collection, Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { invoices } from './invoice-record.ts';
import { balanceOf, charges, FORMER_CLIENT, ledgerOf, payments } from './ledger.ts';
import { accounts } from './whose-money.ts';

const KEPT = [
  'first',
  'last',
  'client_business_name',
  'business_name_receipt_enabled',
  'address',
  'city',
  'state',
  'zip',
  'use_billing_address',
  'billing_address',
  'billing_city',
  'billing_state',
  'billing_zip',
] as const;

/** What receipts and invoices say of a client, also of one who was removed. */
export type Payer = Pick<Client, (typeof KEPT)[number]>;

export const formerClients = (context: Context): Collection<Payer & { readonly client_id: string }> =>
  context.collection(FORMER_CLIENT);

export const payerOf = (context: Context, clientId: string): Payer | undefined =>
  context.clients.find(clientId) ??
  formerClients(context).where(({ client_id }) => client_id === clientId)[0];

/** Where bills go. */
export const addressOf = (payer: Payer): string =>
  (payer.use_billing_address
    ? [payer.billing_address, payer.billing_city, payer.billing_state, payer.billing_zip]
    : [payer.address, payer.city, payer.state, payer.zip]
  )
    .filter(Boolean)
    .join(', ');

/** For long lists: what those in the books are called. */
export function namesInBooks(context: Context): (clientId: string) => string {
  const former = new Map(
    formerClients(context)
      .all()
      .map((client) => [client.client_id, client]),
  );
  return (id) => {
    const client = context.clients.find(id) ?? former.get(id);
    return client ? fullName(client) : '';
  };
}

/** Whom a record can be about: who is there, and who was removed, as what they owe can still be settled. */
export function requireKnownClient(context: Context, clientId: string): void {
  const isFormer =
    !context.clients.find(clientId) && payerOf(context, clientId) && clientVisibilityTest(context)(clientId);
  if (!isFormer) clientFor(context, clientId);
}

/** What is still owed for a client: for a family's member no more than what that member has cost it. */
export function debtOf(context: Context, { id, parent_family_account_id: parent }: Stored<Client>): number {
  const ledger = ledgerOf(context, id);
  const due = Math.max(0, -balanceOf(ledger));
  if (!parent) return due;
  const isTheirs = ({ client_id }: { readonly client_id: string }) => client_id === id;
  const own = balanceOf({
    charges: ledger.charges.filter(isTheirs),
    payments: ledger.payments.filter(isTheirs),
  });
  return addMoney(Math.min(due, Math.max(0, -own)));
}

/**
 * To be called before a client is removed. What was charged and paid until now stays on the account on which it is: on
 * the family's when one of its members goes, and on the main account's own when the others stand for themselves.
 */
export function closeBooks(context: Context, client: Stored<Client>): void {
  const accountFor = accounts(context);
  let isInBooks = false;
  for (const records of [charges, payments, invoices]) {
    const books = records(context) as Collection<{
      readonly client_id: string;
      readonly account_id?: string;
    }>;
    for (const record of books.all()) {
      const account_id = accountFor(record);
      if (record.client_id !== client.id && account_id !== client.id) continue;
      isInBooks = true;
      if (account_id !== record.client_id) books.change(record.id, { account_id });
    }
  }
  if (isInBooks) keepPayer(context, client.id, payerIn(client));
}

/** What the books need of a client. */
export const payerIn = (client: Payer): Payer => pick(client, ...KEPT);

/** For money of somebody who was removed. */
export function keepPayer(context: Context, client_id: string, payer: Payer): void {
  const isKept = formerClients(context).where((former) => former.client_id === client_id).length > 0;
  if (!isKept) formerClients(context).add({ ...payer, client_id });
}
