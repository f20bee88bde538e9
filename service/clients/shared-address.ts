import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';

const headOf = ({ id, parent_family_account_id: parent }: Stored<Client>) => parent ?? id;

/**
 * Rejects an email address that another client signs in with, as whoever reads its mail could reset both
 * passwords. Families can share one, and clients can keep the address they have.
 */
export function checkAddress(context: Context, address: string | undefined, client?: Stored<Client>): void {
  const wanted = address?.trim().toLowerCase();
  const isTheirs = ({ email }: Client) => email.trim().toLowerCase() === wanted;
  if (!wanted || (client && isTheirs(client))) return;
  const isTaken = context.clients
    .where(isTheirs)
    .some((other) => context.accounts.hasPassword(other.id) && !(client && headOf(client) === headOf(other)));
  if (isTaken) throw refuse('Another client already signs in with this email address.');
}
