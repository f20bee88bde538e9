import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';

/** Who reads what is for a client: the main account reads for members of a family without an address or a number. */
export function readerOf(context: Context, client: Stored<Client>, way: 'email' | 'phone1'): Stored<Client> {
  const main = client[way] ? undefined : context.clients.find(client.parent_family_account_id);
  return main?.[way] ? main : client;
}

/** Whether there is an address and a number for a client, for who needn't know them. */
export const reachOf = (context: Context, client: Stored<Client>) => ({
  has_email: readerOf(context, client, 'email').email ? 1 : 0,
  has_phone: readerOf(context, client, 'phone1').phone1 || client.phone2 ? 1 : 0,
});
