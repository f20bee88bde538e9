/*
 * Adds, edits and removes charges by hand, for users who have the right to see money. Editing and
 * removing first look the charge up in `requestedCharge`, which refuses one that belongs to an
 * invoice. Saving changes the ledger first and then passes the stored charge on to `followCharge`.
 */
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, newId } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, longText } from '../core/values.ts';
import { amountIn, dateTimeIn } from '../finances/fields.ts';
import { requireKnownClient } from '../finances/former-clients.ts';
import { invoices } from '../finances/invoice-record.ts';
import { charges, chargesOwed } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { requestedRecord, keptAccount } from '../finances/account-of.ts';
import { followCharge } from '../packages/membership-periods.ts';

/** Charges added or edited by hand. */
export const chargeCodes: Area = {
  codes: {
    client_charge: {
      needs: SEES_MONEY,
      set: (request, context) => {
        const id = idOf(request['charge_id']);
        // Stays undefined without an id, which makes the request add a new charge further down.
        const before = id ? requestedCharge(context, id) : undefined;
        const client_id = requiredClientId(request['client_id']);
        requireKnownClient(context, client_id);
        // The account comes first, so the fields after it win. An edited charge also keeps its
        // category.
        const values = {
          ...keptAccount(before, client_id),
          category_id: before?.category_id ?? '',
          client_id,
          date: dateTimeIn(request['created'], before?.date),
          amount: amountIn(request['charge'], 'Please enter all required fields'),
          description: longText(request['description']),
        };
        if (!before) {
          const added = charges(context).add(values);
          return newId(added, true);
        }
        // With 20 stored and 15 shown because of an invoice, sending 15 back keeps the 20, while
        // sending 8 stores 8.
        const owed = chargesOwed(context).find((charge) => charge.id === before.id);
        // Keep the charge's own amount, unless the user has changed the amount shown, which may be from an invoice.
        const amount = values.amount === owed?.amount ? before.amount : values.amount;
        const charge = charges(context).change(before.id, { ...values, amount });
        followCharge(context, charge);
        return newId(charge, false);
      },
      delete: (request, context) => {
        charges(context).remove(requestedCharge(context, request['delete_id']).id);
      },
    },
  },
};

/** Returns a charge that can be changed. Charges for custom items can only be changed on their invoice. */
function requestedCharge(context: Context, id: unknown): Stored<Charge> {
  // A charge for custom items has the id of its invoice, so finding an invoice under this id means
  // that the charge is part of it.
  const invoice = invoices(context).find(id);
  if (invoice)
    throw refuse(`This is on invoice #${invoice.prefix}${invoice.number}. Please change it there.`);
  return requestedRecord(context, charges, id);
}
