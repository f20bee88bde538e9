import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';

const headOf = ({ id, parent_family_account_id: parent }: Stored<Client>) => parent ?? id;

/**
 * Refuses an address by which another client signs in: whoever reads its mail could choose the password of both. Only a
 * family may share one. A client who has it already keeps it.
 */
export function checkAddress(context: Context, address: string | undefined, client?: Stored<Client>): void {
  const wanted = address?.trim().toLowerCase();
  const isTheirs = ({ email }: Client) => email.trim().toLowerCase() === wanted;
  if (!wanted || (client && isTheirs(client))) return;
  const isTaken = context.clients
    .where(isTheirs)
    .some((other) => context.accounts.hasPassword(other.id) && !(client && headOf(client) === headOf(other)));
  if (isTaken) throw refuse('Another client signs in with this email address already.');
}
