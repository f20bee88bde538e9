import { addMoney } from '../../src/app/core/records/money.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { invoices, isCustomItem } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { accounts, recordVisibilityTest } from '../finances/account-of.ts';
import { itemsOn } from './items.ts';

/**
 * Updates the lines of invoices: removed items disappear, and items whose own price or date has changed since
 * the invoice was saved get the new one. Create this function once for a whole list.
 */
export function withCurrentItems(context: Context): <T extends Stored<Invoice>>(invoice: T) => T {
  const accountFor = accounts(context);
  const itemsByAccount = new Map<string, ReturnType<typeof itemsOn>>();
  return (invoice) => {
    if (invoice.lines.every(isCustomItem)) return invoice;
    const account = accountFor(invoice);
    const items = itemsByAccount.get(account) ?? itemsOn(context, account);
    itemsByAccount.set(account, items);
    const lines = invoice.lines.flatMap((line) => {
      if (line.item_id === null) return [line];
      const item = items.get(line.item_id);
      // The charge may have been removed by hand.
      if (!item || (item.charge_id && !item.cost)) return [];
      const description =
        item.hasOnlyCharge || item.date === line.date ? line.description : item.description();
      return [{ ...line, description, charge: item.price }];
    });
    const isBilledHere = (line: InvoiceLine) =>
      line.item_id === null || items.get(line.item_id)?.invoiced === invoice.number;
    return { ...invoice, lines: limitDiscounts(lines, lines.filter(isBilledHere)) };
  };
}

/**
 * Limits discounts to the total of what this invoice bills, without items that a later invoice bills again.
 */
function limitDiscounts(lines: readonly InvoiceLine[], billed: readonly InvoiceLine[]): InvoiceLine[] {
  let remaining = addMoney(...billed.map(({ charge }) => Math.max(0, charge)));
  return lines.flatMap((line) => {
    if (line.charge >= 0) return line;
    const charge = Math.max(line.charge, -remaining);
    remaining = addMoney(remaining, charge);
    return charge ? { ...line, charge } : [];
  });
}

/** Finds an invoice by number, as saved. The user has to be allowed to see its client. */
export function invoiceByNumber(context: Context, number: unknown): Stored<Invoice> {
  const [invoice] = invoices(context).where((other) => String(other.number) === text(number));
  if (!invoice) throw refuse('This invoice no longer exists.', { gone: text(number) });
  // As in the list, invoices of removed clients are visible to those who see all clients.
  if (!recordVisibilityTest(context)(invoice)) throw refuse(NOT_ALLOWED);
  return invoice;
}

/** The same, with its current lines. */
export const currentInvoice = (context: Context, number: unknown): Stored<Invoice> =>
  withCurrentItems(context)(invoiceByNumber(context, number));

/** The content of an invoice as text, to find out whether it has changed since it was emailed. */
export function contentOf({ lines, date, due_date, reference, message, tax_deduct_type }: Invoice): string {
  const shown = lines.map(({ description, charge }) => [description, charge]);
  return JSON.stringify([shown, date, due_date, reference, message, tax_deduct_type]);
}
