import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, newId } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, longText } from '../core/values.ts';
import { amountIn, timeIn } from '../finances/fields.ts';
import { requireKnownClient } from '../finances/former-clients.ts';
import { invoices } from '../finances/invoice-record.ts';
import { charges, chargesOwed } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { requestedRecord, keptOn } from '../finances/whose-money.ts';

/** Charges that are typed in or corrected by hand. */
export const chargeCodes: Area = {
  codes: {
    client_charge: {
      needs: SEES_MONEY,
      set: (request, context) => {
        const id = idOf(request['charge_id']);
        const before = id ? chargeAsked(context, id) : undefined;
        const client_id = requiredClientId(request['client_id']);
        requireKnownClient(context, client_id);
        const values = {
          ...keptOn(before, client_id),
          category_id: before?.category_id ?? '',
          client_id,
          date: timeIn(request['created'], before?.date),
          amount: amountIn(request['charge'], 'Please enter all required fields'),
          description: longText(request['description']),
        };
        if (!before) return newId(charges(context).add(values), true);
        const owed = chargesOwed(context).find((charge) => charge.id === before.id);
        // What an invoice has agreed on stays, unless somebody enters another amount.
        const amount = values.amount === owed?.amount ? before.amount : values.amount;
        return newId(charges(context).change(before.id, { ...values, amount }), false);
      },
      delete: (request, context) => {
        charges(context).remove(chargeAsked(context, request['delete_id']).id);
      },
    },
  },
};

/** A charge that may be changed by itself. */
function chargeAsked(context: Context, id: unknown): Stored<Charge> {
  const invoice = invoices(context).find(id);
  if (invoice)
    throw refuse(`This stands on invoice #${invoice.prefix}${invoice.number}. Please change it there.`);
  return requestedRecord(context, charges, id);
}
