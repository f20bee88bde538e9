import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { aClient, newId } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, longText } from '../core/values.ts';
import { amountIn, timeIn } from '../finances/fields.ts';
import { demandInBooks } from '../finances/former-clients.ts';
import { billAnew, invoices } from '../finances/invoice-record.ts';
import { charges } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { bookAsked, keptOn } from '../finances/whose-money.ts';
import { billableOf } from './billable.ts';

/** Charges that are typed in or corrected by hand. */
export const chargeCodes: Area = {
  codes: {
    client_charge: {
      needs: SEES_MONEY,
      set: (request, context) => {
        const id = idOf(request['charge_id']);
        const before = id ? chargeAsked(context, id) : undefined;
        const client_id = aClient(request['client_id']);
        demandInBooks(context, client_id);
        const values = {
          ...keptOn(before, client_id),
          category_id: before?.category_id ?? '',
          client_id,
          date: timeIn(request['created']),
          amount: amountIn(request['charge'], 'Please enter all required fields'),
          description: longText(request['description']),
        };
        if (!before) return newId(charges(context).add(values), true);
        if (values.amount !== before.amount) billCorrected(context, before, { charge: values.amount });
        return newId(charges(context).change(before.id, values), false);
      },
      delete: (request, context) => {
        const charge = chargeAsked(context, request['delete_id']);
        billCorrected(context, charge, null);
        charges(context).remove(charge.id);
      },
    },
  },
};

/** A charge that may be changed by itself. */
function chargeAsked(context: Context, id: unknown): Stored<Charge> {
  const charge = bookAsked(context, charges, id);
  const [invoice] = invoices(context).where(({ charge_id }) => charge_id === charge.id);
  if (invoice)
    throw refuse(`This stands on invoice #${invoice.prefix}${invoice.number}. Please change it there.`);
  return charge;
}

/** The invoice that bills what was charged says the same as the books. */
function billCorrected(
  context: Context,
  { id, client_id }: Stored<Charge>,
  now: { readonly charge: number } | null,
): void {
  if (!context.clients.find(client_id)) return;
  for (const type of Object.keys(InvoiceConstants.ITEM_ID_FIELDS) as InvoiceItemType[]) {
    const items = billableOf(context, client_id, type).filter(({ charge_id }) => charge_id === id);
    billAnew(context, type, new Map(items.map((item) => [item.id, now])));
  }
}
