import { addMoney } from '../../src/app/core/records/money.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { invoices, isBilling, isCustomItem, totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { hasFailed, isPending, paidItemId, payments, received } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isRecordedByHand } from '../finances/payment-types.ts';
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

/**
 * The invoices that use a payment: those that it was assigned to. If there are none, a payment for an item, such as one made
 * when a session was reconciled, counts for the first invoice that lists the item. Invoices of other clients don't count, as
 * the payment may have been moved to this one by mistake.
 */
export function invoicesWith(context: Context, payment: Stored<Payment>): Stored<Invoice>[] {
  const accountFor = accounts(context);
  const own = invoices(context).where((invoice) => accountFor(invoice) === accountFor(payment));
  const assigned = own.filter(({ payment_ids }) => payment_ids.includes(payment.id));
  const item = paidItemId(payment);
  return assigned.length || !item ? assigned : own.filter(isBilling(new Set([item]))).slice(0, 1);
}

/** The payments that stay assigned to an invoice with these lines: all except those for items that were removed from it. */
export function keptPayments(context: Context, before: Invoice, lines: readonly InvoiceLine[]): string[] {
  const has = (all: readonly InvoiceLine[], id: string) => all.some(({ item_id }) => item_id === id);
  const isRemoved = (id: string) => has(before.lines, id) && !has(lines, id);
  return before.payment_ids.filter((id) => {
    const item = paidItemId(payments(context).find(id) ?? {});
    return !item || !isRemoved(item);
  });
}

type SavedOrDraft = Invoice & { readonly id?: string };

/** The payments assigned to an invoice, and then those for its items that no other invoice uses. */
function paymentsFor(context: Context, invoice: SavedOrDraft): Stored<Payment>[] {
  const items = new Set(invoice.lines.map(({ item_id }) => item_id));
  const accountFor = accounts(context);
  const isTheirs = (payment: Payment) => accountFor(payment) === accountFor(invoice);
  const assigned = invoice.payment_ids.flatMap((id) => payments(context).find(id) ?? []).filter(isTheirs);
  const forItems = payments(context).where(
    (payment) =>
      items.has(paidItemId(payment) ?? '') &&
      !hasFailed(payment) &&
      !invoice.payment_ids.includes(payment.id) &&
      isTheirs(payment) &&
      invoicesWith(context, payment).every(({ id }) => id === invoice.id),
  );
  return [...assigned, ...forItems];
}

/** What an invoice can use of a payment: the rest that it was given, or else all except the rests given to others. */
function availableFor(context: Context, invoice: Invoice, payment: Stored<Payment>): number {
  const restIn = ({ payment_rests }: Invoice) => payment_rests?.[payment.id];
  const rests = invoicesWith(context, payment).map((other) => -(restIn(other) ?? 0));
  return Math.min(amountOf(payment), restIn(invoice) ?? addMoney(amountOf(payment), ...rests));
}

/** The payments for an invoice, each with the `part` of `total` that it pays. Those assigned to the invoice come first. */
export function usedPayments(context: Context, invoice: SavedOrDraft, total = totalOf(invoice)) {
  const used: (Stored<Payment> & { readonly part: number })[] = [];
  let open = total;
  for (const payment of paymentsFor(context, invoice)) {
    const part = Math.max(0, Math.min(open, availableFor(context, invoice, payment)));
    open = addMoney(open, -part);
    used.push({ ...payment, part });
  }
  return used;
}

/** How much of an invoice was paid, and how much is still pending. */
export function paidOf(context: Context, invoice: SavedOrDraft) {
  const used = usedPayments(context, invoice);
  const sum = (rows: typeof used) => addMoney(...rows.map(({ part }) => part));
  return { paid: sum(used.filter((one) => !isPending(one))), pending: sum(used.filter(isPending)) };
}

/**
 * How much of an invoice was collected by a provider or assigned by hand, so that its total can't be lower. What is left of cash
 * from a sale can stay on the account instead.
 */
export function fixedPart(context: Context, invoice: SavedOrDraft, total: number): number {
  const isCashFromSale = ({ id, sold_id, type }: Stored<Payment>) =>
    sold_id && isRecordedByHand(type) && !invoice.payment_ids.includes(id);
  const fixed = usedPayments(context, invoice, total).filter(
    (used) => !isPending(used) && !isCashFromSale(used),
  );
  return addMoney(...fixed.map(({ part }) => part));
}
