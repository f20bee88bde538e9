import { markup } from '../../src/app/core/records/markup.ts';
import { enumerated } from '../../src/app/core/records/texts.ts';
import { isVisible } from '../core/access.ts';
import { sameAccount } from '../core/accounts.ts';
import type { Account } from '../core/accounts.ts';
import { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { withSellerHistory } from '../settings/invoicing.ts';
import { mailChangedAddress } from './outbox.ts';

const familyOf = ({ id, parent_family_account_id: parent }: Stored<Client>) => parent ?? id;

/**
 * Returns the other client who signs in with an email address. Families can share one, and clients can keep the address
 * they have.
 */
function otherClientWith(
  context: Context,
  address: string | undefined,
  client?: Stored<Client>,
): Stored<Client> | undefined {
  const wanted = address?.trim().toLowerCase();
  const isTheirs = ({ email }: Client) => email.trim().toLowerCase() === wanted;
  if (!wanted || (client && isTheirs(client))) return undefined;
  return context.clients
    .where(isTheirs)
    .find(
      (other) => context.accounts.hasPassword(other.id) && !(client && familyOf(client) === familyOf(other)),
    );
}

/** Rejects another client's email address, as whoever reads its mail could reset both passwords. */
export function checkAddress(context: Context, address: string | undefined, client?: Stored<Client>): void {
  const other = otherClientWith(context, address, client);
  if (!other) return;
  const isNamed = !context.isClient && isVisible(context, other);
  const name = isNamed ? markup`${fullName(other)} (${other.status})` : 'Another client';
  throw refuse(`${name} already signs in with this email address.`);
}

/**
 * Changes the email address of the user's other accounts, so that they can still switch between them. Returns a note
 * about those that aren't in `changeable`, or where another client has the new address.
 */
export function changeEmailElsewhere(
  context: Context,
  previous: string,
  email: string,
  changeable: readonly Account[],
): object {
  const { accounts, service, session } = context;
  if (previous.trim().toLowerCase() === email.trim().toLowerCase()) return {};
  const isIn = (list: readonly Account[]) => (account: Account) =>
    list.some((other) => sameAccount(account, other));
  const keptAt = new Set<string>();
  for (const account of accounts.withEmail(previous).filter(isIn(session.opens))) {
    const { person, role } = account;
    const own = Context.as(service, account);
    const client = role === 'client' ? own.clients.get(person) : undefined;
    if (!isIn(changeable)(account) || (client && otherClientWith(own, email, client))) {
      keptAt.add(own.business.business_name);
      continue;
    }
    if (client) own.clients.change(person, { email });
    else withSellerHistory(own, () => own.trainers.change(person, { email }));
    mailChangedAddress(own, person, previous, email);
  }
  const names = enumerated([...keptAt]);
  return names ? { kept_note: markup`You still sign in to ${names} with ${previous}.` } : {};
}
