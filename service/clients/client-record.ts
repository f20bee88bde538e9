import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientsFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { fullName, EMPTY_DETAILS } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { contactOptions } from '../messaging/reader.ts';

/** A custom field of the business's client records. */
export interface ClientField {
  /** The field's id in the client form, which the app may choose. */
  readonly key: string;
  readonly label: string;
}

export const clientFields = (context: Context) => context.collection<ClientField>('client_field');

/** Call this once per list, as the preparation is slow. */
export function clientWriter(context: Context): (client: Stored<Client>) => object {
  const fields = clientFields(context).all();
  const withPassword = context.accounts.withPassword();
  const seesDetails = context.isClient || context.allowed(TrainerConstants.CLIENTS_PERMISSION);
  const familyHeads = new Set(clientsFor(context).map((client) => client.parent_family_account_id));
  return (client) => {
    const hasPassword = withPassword.has(client.id) ? 1 : 0;
    const { custom_values } = client;
    const record = {
      ...client,
      // Left out of the reply. Setting it to undefined is three times as fast as copying all other fields,
      // which matters with thousands of clients.
      custom_values: undefined,
      full_name: fullName(client),
      has_sub_family_accounts: familyHeads.has(client.id) ? 1 : 0,
      // Family members pay and get their messages through the master account.
      ...(client.parent_family_account_id && {
        force_clientpay_type: storedPaymentType(context, client.id),
        ...contactOptions(context, client),
      }),
      has_password: hasPassword,
      passw_exists: hasPassword,
      client_login_status: hasPassword && client.is_not_suspended_account ? 'Activated' : 'Inactive',
      custom_fields: Object.fromEntries(
        fields.map(({ id, key, label }) => [key, { label, value: custom_values[id] ?? '' }]),
      ),
    };
    // The business's notes and own fields are hidden from the client.
    if (context.isClient) return { ...record, important_notes: '', custom_fields: {} };
    // Without the clients right, staff see who is booked, but no notes or health details.
    return seesDetails ? record : { ...record, ...EMPTY_DETAILS, custom_fields: {} };
  };
}
