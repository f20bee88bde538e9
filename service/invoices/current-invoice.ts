import { addMoney } from '../../src/app/core/records/money.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { invoices, isCustomItem, totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { isPending, payments, received } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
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

/** The amount received, or expected from a pending payment. */
export const amountOf = (payment: Payment) => (isPending(payment) ? payment.amount : received(payment));

export const invoicesWith = (context: Context, { id }: Stored<Payment>): Stored<Invoice>[] =>
  invoices(context).where(({ payment_ids }) => payment_ids.includes(id));

/**
 * Returns the payments for an invoice with these lines: those that it had `before`, except for items that were removed from
 * it, and those for its items that no invoice uses yet, such as those made when a session was reconciled.
 */
export function paymentsFor(
  context: Context,
  lines: readonly InvoiceLine[],
  before: Pick<Invoice, 'lines' | 'payment_ids'> = { lines: [], payment_ids: [] },
): readonly string[] {
  const isForAny = (items: readonly InvoiceLine[], { item_id }: Payment) =>
    item_id !== undefined && items.some((line) => line.item_id === item_id);
  const isRemoved = (payment: Payment) => isForAny(before.lines, payment) && !isForAny(lines, payment);
  const removed = payments(context)
    .where(isRemoved)
    .map(({ id }) => id);
  const added = payments(context)
    .where((payment) => isForAny(lines, payment))
    .filter((payment) => amountOf(payment) > 0 && !invoicesWith(context, payment).length)
    .map(({ id }) => id);
  return [...before.payment_ids.filter((id) => !removed.includes(id)), ...added];
}

/** The payments assigned to an invoice, each with the `part` that the invoice uses. */
export function usedPayments(context: Context, invoice: Invoice) {
  let due = totalOf(invoice);
  return invoice.payment_ids
    .flatMap((id) => payments(context).find(id) ?? [])
    .map((payment) => {
      const restIn = ({ payment_rests }: Invoice) => payment_rests?.[payment.id];
      const rests = invoicesWith(context, payment).map((other) => -(restIn(other) ?? 0));
      const available = restIn(invoice) ?? addMoney(amountOf(payment), ...rests);
      const part = Math.max(0, Math.min(due, available, amountOf(payment)));
      due = addMoney(due, -part);
      return { ...payment, part };
    });
}

/** How much of an invoice was paid, and how much is still pending. */
export function paidOf(context: Context, invoice: Invoice) {
  const used = usedPayments(context, invoice);
  const sum = (rows: typeof used) => addMoney(...rows.map(({ part }) => part));
  return { paid: sum(used.filter((one) => !isPending(one))), pending: sum(used.filter(isPending)) };
}
