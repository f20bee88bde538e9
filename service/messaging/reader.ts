import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';

/** Returns who gets a client's messages: the master account if a family member has no email address or number. */
export function recipientFor(
  context: Context,
  client: Stored<Client>,
  contact: 'email' | 'phone1',
): Stored<Client> {
  const master = client[contact] ? undefined : context.clients.find(client.parent_family_account_id);
  return master?.[contact] ? master : client;
}

/** Whether a client can be reached by email and phone, for users who can't see the address or number. */
export const contactOptions = (context: Context, client: Stored<Client>) => ({
  has_email: recipientFor(context, client, 'email').email ? 1 : 0,
  has_phone: recipientFor(context, client, 'phone1').phone1 || client.phone2 ? 1 : 0,
});
