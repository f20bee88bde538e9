import { addMoney } from '../../src/app/core/records/money.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { invoices, isOwn } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { pendingTotal, payments, received } from '../finances/ledger.ts';
import { accounts, recordVisibilityTest } from '../finances/whose-money.ts';
import { itemsOn } from './items.ts';

/**
 * What invoices say by now; made once for a whole list. What is gone is on none any more, and what costs something else by
 * itself than when the invoice was written, or takes place at another time, is billed as it is now.
 */
export function withCurrentItems(context: Context): <T extends Stored<Invoice>>(invoice: T) => T {
  const accountFor = accounts(context);
  const known = new Map<string, ReturnType<typeof itemsOn>>();
  return (invoice) => {
    if (invoice.lines.every(isOwn)) return invoice;
    const account = accountFor(invoice);
    const items = known.get(account) ?? itemsOn(context, (record) => accountFor(record) === account);
    known.set(account, items);
    const lines = invoice.lines.flatMap((line) => {
      if (line.item_id === null) return [line];
      const item = items.get(line.item_id);
      // Somebody may have removed its charge by hand.
      if (!item || (item.charge_id && !item.cost)) return [];
      const description = item.isLeft || item.date === line.date ? line.description : item.description();
      return [{ ...line, description, charge: item.price }];
    });
    const isBilledHere = (line: InvoiceLine) =>
      line.item_id === null || items.get(line.item_id)?.invoiced === invoice.number;
    return { ...invoice, lines: discounted(lines, lines.filter(isBilledHere)) };
  };
}

/** A discount takes off no more than there is left of what this invoice bills: a later one may bill some of it again. */
function discounted(lines: readonly InvoiceLine[], billed: readonly InvoiceLine[]): InvoiceLine[] {
  let left = addMoney(...billed.map(({ charge }) => Math.max(0, charge)));
  return lines.flatMap((line) => {
    if (line.charge >= 0) return line;
    const charge = Math.max(line.charge, -left);
    left = addMoney(left, charge);
    return charge ? { ...line, charge } : [];
  });
}

/** The invoice with this number, for who may see its client. */
export function numbered(context: Context, number: unknown): Stored<Invoice> {
  const [invoice] = invoices(context).where((other) => String(other.number) === text(number));
  if (!invoice) throw refuse('This invoice no longer exists.', { gone: text(number) });
  // As in the list: a client who was removed has left their invoices to those who see everybody.
  if (!recordVisibilityTest(context)(invoice)) throw refuse(NOT_ALLOWED);
  return invoice;
}

/** The invoice with this number as it is now, for who may see its client. */
export const invoiceNow = (context: Context, number: unknown): Stored<Invoice> =>
  withCurrentItems(context)(numbered(context, number));

/** All that an invoice says, so that one can tell whether it was mailed like that. */
export function wordingOf({ lines, date, due_date, reference, message, tax_deduct_type }: Invoice): string {
  const shown = lines.map(({ description, charge }) => [description, charge]);
  return JSON.stringify([shown, date, due_date, reference, message, tax_deduct_type]);
}

/** What has come in of the payments assigned to it, and what is on its way: a refund counts against it. */
export function paidOf(context: Context, { payment_ids }: Pick<Invoice, 'payment_ids'>) {
  const ledger = { charges: [], payments: payment_ids.flatMap((id) => payments(context).find(id) ?? []) };
  return { paid: addMoney(...ledger.payments.map(received)), coming: pendingTotal(ledger) };
}
