import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { events } from '../events/event-record.ts';
import { invoices, isOwn, totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { charges, removeCharge } from '../finances/ledger.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { byNow, wordingOf } from './by-now.ts';
import { itemsOn } from './items.ts';

/** Invoices used to change the charges of what they bill, and to have one of their own. */
type Older = Omit<Stored<Invoice>, 'lines'> & {
  readonly lines: readonly (InvoiceLine & { readonly full?: number })[];
  readonly charge_id?: string | null;
  readonly is_outdated?: 0 | 1;
};

/** Brings the books of an older version to what they are now: everybody owes the same. Done again it finds nothing to do. */
export function renewBooks(context: Context): void {
  const held = [
    ...events(context)
      .all()
      .flatMap(({ bookings }) => bookings),
    ...clientPackages(context).all(),
    ...clientProducts(context).all(),
    // All periods that were paid upfront have the same charge.
    ...clientMemberships(context)
      .all()
      .flatMap((membership) => [membership, ...membership.periods]),
  ];
  for (const { id, charge_id } of held) {
    const charge = charges(context).find(charge_id);
    if (charge && !charge.item_id) charges(context).change(charge.id, { item_id: id });
  }
  const older = invoices(context).where(({ mailed, saved }) => mailed === undefined && saved === undefined);
  if (!older.length) return;
  const items = itemsOn(context, () => true);
  for (const invoice of older as readonly Older[]) {
    const { charge_id = null } = invoice;
    const lines = invoice.lines.map(({ full, ...line }): InvoiceLine => {
      const item = items.get(line.item_id ?? '');
      // What is gone stays as it was written.
      if (!item) return { ...line, item_id: null };
      const charge = charges(context).find(item.charge_id);
      if (charge && full !== undefined) charges(context).change(charge.id, { amount: full });
      return { ...line, cost: full ?? (charge ? line.charge : item.cost), date: item.date };
    });
    const before = charges(context).find(charge_id)?.amount ?? 0;
    removeCharge(context, charge_id);
    const charged_before = addMoney(totalOf({ lines: lines.filter(isOwn) }), -before);
    invoices(context).change(invoice.id, { charged_before, lines });
  }
  const read = byNow(context);
  for (const { id, is_outdated } of older as readonly Older[])
    invoices(context).change(id, {
      mailed: is_outdated ? '' : wordingOf(read(invoices(context).get(id))),
    });
}
