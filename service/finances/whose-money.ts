import { clientVisibilityTest } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Records } from '../core/kind.ts';
import type { Stored } from '../core/store.ts';

/** What a client owes, pays, holds or has stored. */
interface OfClient {
  readonly client_id: string;
  /** The account on which it stays, since its client has left the family. */
  readonly account_id?: string;
}

/** A family's money is its main account's, whichever of its members it is about. Whatever counts money goes by this. */
export const accountOf = (context: Context, clientId: string): string =>
  context.clients.find(clientId)?.parent_family_account_id ?? clientId;

/** The same for long lists of records. */
export function accounts(context: Context): (record: OfClient) => string {
  const heads = new Map(
    context.clients
      .where(({ parent_family_account_id }) => parent_family_account_id !== null)
      .map(({ id, parent_family_account_id }) => [id, parent_family_account_id]),
  );
  return ({ client_id, account_id }) => account_id ?? heads.get(client_id) ?? client_id;
}

/** Tells of each record whether it is on the account that a client's money is on. */
export function onAccountOf(context: Context, clientId: string): (record: OfClient) => boolean {
  const [accountFor, account] = [accounts(context), accountOf(context, clientId)];
  return (record) => accountFor(record) === account;
}

/** For a filter by clients: a main account stands for its family, a member for what is about that member alone. */
export function isAbout(context: Context, clientIds: ReadonlySet<string>): (record: OfClient) => boolean {
  const accountFor = accounts(context);
  return (record) => !clientIds.size || clientIds.has(record.client_id) || clientIds.has(accountFor(record));
}

/**
 * Whether the asker may see what is in the books: who sees the client, or the account on which it is. Clients who were
 * removed have left theirs to those who see everybody.
 */
export function recordVisibilityTest(context: Context): (record: OfClient) => boolean {
  const [sees, accountFor] = [clientVisibilityTest(context), accounts(context)];
  return (record) => sees(record.client_id) || sees(accountFor(record));
}

export function inSight<T extends OfClient>(context: Context, record: T): T {
  if (!recordVisibilityTest(context)(record)) throw refuse(NOT_ALLOWED);
  return record;
}

export const requestedRecord = <T extends OfClient>(
  context: Context,
  records: Records<T>,
  id: unknown,
): Stored<T> => inSight(context, records(context).get(id));

/** For a change of whom something is about: only what stays the same client's stays on the account that it was left on. */
export const keptOn = (before: OfClient | undefined, client_id: string): Pick<OfClient, 'account_id'> =>
  before?.account_id ? { account_id: before.client_id === client_id ? before.account_id : undefined } : {};
