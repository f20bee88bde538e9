import { addMoney } from '../../src/app/core/records/money.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Collection, Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { invoices } from './invoice-record.ts';
import { balanceOf, charges, FORMER_CLIENT, ledgerOf, payments } from './ledger.ts';
import { accounts } from './account-of.ts';

const KEPT = [
  'first',
  'last',
  'trainer_id',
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

/** A client's details for receipts, invoices and lists of payments. They are kept after the client is removed. */
export type Payer = Pick<Client, (typeof KEPT)[number]>;

export const formerClients = (context: Context): Collection<Payer & { readonly client_id: string }> =>
  context.collection(FORMER_CLIENT);

export const payerOf = (context: Context, clientId: string): Payer | undefined =>
  context.clients.find(clientId) ??
  formerClients(context).where(({ client_id }) => client_id === clientId)[0];

/** The billing address. */
export const addressOf = (payer: Payer): string =>
  (payer.use_billing_address
    ? [payer.billing_address, payer.billing_city, payer.billing_state, payer.billing_zip]
    : [payer.address, payer.city, payer.state, payer.zip]
  )
    .filter(Boolean)
    .join(', ');

/** Returns current and removed clients by id. Create this once for a whole list. */
export function payers(context: Context): (clientId: string) => Payer | undefined {
  const former = new Map(
    formerClients(context)
      .all()
      .map((client) => [client.client_id, client]),
  );
  return (id) => context.clients.find(id) ?? former.get(id);
}

/** Returns the names of current and removed clients by id. Create this once for a whole list. */
export function clientNames(context: Context): (clientId: string) => string {
  const payerFor = payers(context);
  return (id) => {
    const client = payerFor(id);
    return client ? fullName(client) : '';
  };
}

/** Removed clients are allowed, too, as they can still pay what they owe. */
export function requireKnownClient(context: Context, clientId: string): void {
  const isFormer =
    !context.clients.find(clientId) && payerOf(context, clientId) && clientVisibilityTest(context)(clientId);
  if (!isFormer) clientFor(context, clientId);
}

/** The amount still owed for a client. For a family member, this is at most that member's own share. */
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
 * Call this before removing a client. Past charges and payments stay on their account: the family's if a
 * member is removed, or the master account's own if the master account is removed and the others become
 * independent.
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
  if (isInBooks) keepPayerDetails(context, client.id, payerDetails(client));
}

/** The details of a client that are kept after a removal. */
export const payerDetails = (client: Payer): Payer => pick(client, ...KEPT);

/** Keeps the details of a removed client, for receipts and invoices. */
export function keepPayerDetails(context: Context, client_id: string, payer: Payer): void {
  const isKept = formerClients(context).where((former) => former.client_id === client_id).length > 0;
  if (!isKept) formerClients(context).add({ ...payer, client_id });
}
