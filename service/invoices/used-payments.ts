import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { accounts } from '../finances/account-of.ts';
import { invoices, isBilling, totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { hasFailed, isPending, paidItemId, payments, received } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isRecordedByHand } from '../finances/payment-types.ts';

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

/** How much of an invoice was paid, how much is still pending, and what is left. */
export function paidOf(context: Context, invoice: SavedOrDraft) {
  const used = usedPayments(context, invoice);
  const sum = (rows: typeof used) => addMoney(...rows.map(({ part }) => part));
  const paid = sum(used.filter((payment) => !isPending(payment)));
  const pending = sum(used.filter(isPending));
  return { paid, pending, due: addMoney(totalOf(invoice), -paid, -pending) };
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
