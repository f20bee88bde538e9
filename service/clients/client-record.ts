import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientsFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { fullName, NOTHING_KNOWN } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { payTypeFor } from '../finances/stored-ways.ts';
import { reachOf } from '../messaging/reader.ts';

/** A field that the business has added to its client records. */
export interface ClientField {
  /** The field's id on the client form, which the app may choose. */
  readonly key: string;
  readonly label: string;
}

export const clientFields = (context: Context) => context.collection<ClientField>('client_field');

/** Turns stored clients into what the app reads; made once for a whole list. */
export function clientWriter(context: Context): (client: Stored<Client>) => object {
  const fields = clientFields(context).all();
  const withPassword = context.accounts.withPassword();
  const isWhole = context.isClient || context.allowed(TrainerConstants.CLIENTS_PERMISSION);
  const familyHeads = new Set(clientsFor(context).map((client) => client.parent_family_account_id));
  return (client) => {
    const hasPassword = withPassword.has(client.id) ? 1 : 0;
    const { custom_values } = client;
    const known = {
      ...client,
      // Nothing of it goes out. Copying all but one field takes three times as long, for thousands of clients.
      custom_values: undefined,
      full_name: fullName(client),
      has_sub_family_accounts: familyHeads.has(client.id) ? 1 : 0,
      // A member of a family pays from its main account, and hears by it.
      ...(client.parent_family_account_id && {
        force_clientpay_type: payTypeFor(context, client.id),
        ...reachOf(context, client),
      }),
      has_password: hasPassword,
      passw_exists: hasPassword,
      client_login_status: hasPassword && client.is_not_suspended_account ? 'Activated' : 'Inactive',
      custom_fields: Object.fromEntries(
        fields.map(({ id, key, label }) => [key, { label, value: custom_values[id] ?? '' }]),
      ),
    };
    // What the business notes for itself is not the client's to read.
    if (context.isClient) return { ...known, important_notes: '' };
    // The calendar shows every staff member whom a booking is for, not their notes and health.
    return isWhole ? known : { ...known, ...NOTHING_KNOWN, custom_fields: {} };
  };
}
