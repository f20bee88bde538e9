import { clientVisibilityTest } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Records } from '../core/kind.ts';
import type { Stored } from '../core/store.ts';

/** A record that belongs to a client, such as a charge, payment or package. */
interface OfClient {
  readonly client_id: string;
  /** The account that it stays on if the client has left the family. */
  readonly account_id?: string;
}

/**
 * The account that pays for a client: in a family, the master account. Use this for everything about money.
 */
export const accountOf = (context: Context, clientId: string): string =>
  context.clients.find(clientId)?.parent_family_account_id ?? clientId;

/** The same for long lists of records. */
export function accounts(context: Context): (record: OfClient) => string {
  const masterAccounts = new Map(
    context.clients
      .where(({ parent_family_account_id }) => parent_family_account_id !== null)
      .map(({ id, parent_family_account_id }) => [id, parent_family_account_id]),
  );
  return ({ client_id, account_id }) => account_id ?? masterAccounts.get(client_id) ?? client_id;
}

/** Tests whether records are on the same account as a client. */
export function onAccountOf(context: Context, clientId: string): (record: OfClient) => boolean {
  const [accountFor, account] = [accounts(context), accountOf(context, clientId)];
  return (record) => accountFor(record) === account;
}

/** Filters records by client. A master account includes its family, a member only their own records. */
export function isAbout(context: Context, clientIds: ReadonlySet<string>): (record: OfClient) => boolean {
  const accountFor = accounts(context);
  return (record) => !clientIds.size || clientIds.has(record.client_id) || clientIds.has(accountFor(record));
}

/**
 * Tests whether the user can see a record: they need to see its client, or the account that it is on. Records
 * of removed clients are visible to those who see all clients.
 */
export function recordVisibilityTest(context: Context): (record: OfClient) => boolean {
  const [isVisible, accountFor] = [clientVisibilityTest(context), accounts(context)];
  return (record) => isVisible(record.client_id) || isVisible(accountFor(record));
}

export function requireVisible<T extends OfClient>(context: Context, record: T): T {
  if (!recordVisibilityTest(context)(record)) throw refuse(NOT_ALLOWED);
  return record;
}

export const requestedRecord = <T extends OfClient>(
  context: Context,
  records: Records<T>,
  id: unknown,
): Stored<T> => requireVisible(context, records(context).get(id));

/** The `account_id` for a changed record: it is only kept if the record stays with the same client. */
export const keptAccount = (before: OfClient | undefined, client_id: string): Pick<OfClient, 'account_id'> =>
  before?.account_id ? { account_id: before.client_id === client_id ? before.account_id : undefined } : {};
