import { addMoney } from '../../src/app/core/records/money.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, omit, pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientNames } from '../finances/former-clients.ts';
import { invoices } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { isPending, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { typeTitle } from '../finances/payment-types.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { refundFields } from '../finances/transactions.ts';
import { accounts, onAccountOf } from '../finances/account-of.ts';
import { currentInvoice, withCurrentItems } from './current-invoice.ts';
import { amountOf, invoicesWith, paidOf, usedPayments } from './used-payments.ts';

/** Returns a function that calculates how much of a payment an invoice uses. */
function partUsed(context: Context) {
  const current = withCurrentItems(context);
  return (invoice: Stored<Invoice>, payment: Stored<Payment>): number =>
    usedPayments(context, current(invoice)).find(({ id }) => id === payment.id)?.part ?? 0;
}

interface Assignable {
  readonly amount: number;
  /** The invoices that keep their part. */
  readonly sharedWith: readonly Stored<Invoice>[];
  /** The invoice that has counted the payment until now. */
  readonly takenFrom?: Stored<Invoice>;
}

/** Returns a function that calculates how much of a payment can be assigned to an invoice. */
function assignableTo(context: Context, invoice?: Stored<Invoice>) {
  const partIn = partUsed(context);
  const due = invoice ? paidOf(context, invoice).due : Infinity;
  return (payment: Stored<Payment>): Assignable => {
    const amount = amountOf(payment);
    const using = invoicesWith(context, payment);
    const [first] = using;
    if (!first) return { amount, sharedWith: [] };
    const rest = addMoney(amount, ...using.map((other) => -partIn(other, payment)));
    const isAssigned = first.payment_ids.includes(payment.id);
    const canMove = isAssigned ? invoice && using.length === 1 : !payment.item_id;
    // It was assigned by mistake, or counted for the item that it seemed to be for, but the user knows better.
    if (rest <= 0 && canMove && first.id !== invoice?.id) return { amount, sharedWith: [], takenFrom: first };
    return { amount: Math.min(rest, due), sharedWith: using.filter(({ id }) => id !== invoice?.id) };
  };
}

/** "Cash, part of $80.00" if the amount isn't all of the payment. */
function typeText(context: Context, payment: Payment, amount: number): string {
  const [type, whole] = [typeTitle(payment.type), amountOf(payment)];
  return [type, amount < whole && `part of ${context.price(whole)}`, isPending(payment) && 'on its way']
    .filter(Boolean)
    .join(', ');
}

function assign(request: Fields, context: Context): void {
  const invoice = currentInvoice(context, request['iid']);
  const payment = payments(context).get(request['pid']);
  const accountFor = accounts(context);
  if (accountFor(payment) !== accountFor(invoice)) throw refuse('This payment is from another client.');
  if (amountOf(payment) <= 0) throw refuse('No money was received from this payment.');
  const { amount, sharedWith, takenFrom } = assignableTo(context, invoice)(payment);
  // The request was repeated as the reply was lost.
  if (amount <= 0 && invoice.payment_ids.includes(payment.id)) return;
  // Others may have assigned it since the list was loaded.
  const isTaken = takenFrom?.payment_ids.includes(payment.id) && takenFrom.id !== request['taken_from'];
  if (amount <= 0 || isTaken) throw refuse('This payment is already assigned to an invoice.');
  if (amount > paidOf(context, invoice).due)
    throw refuse('This payment is more than the amount owed on the invoice.');
  if (takenFrom)
    invoices(context).change(takenFrom.id, {
      payment_ids: takenFrom.payment_ids.filter((id) => id !== payment.id),
      payment_rests: omit(takenFrom.payment_rests ?? {}, payment.id),
    });
  addPart(context, payment, invoice, amount, sharedWith);
}

/** Assigns a part of a payment to an invoice. The others keep what they use. */
function addPart(
  context: Context,
  payment: Stored<Payment>,
  invoice: Stored<Invoice>,
  amount: number,
  others: readonly Stored<Invoice>[],
): void {
  const partIn = partUsed(context);
  const hasRest = ({ payment_rests }: Invoice) => payment_rests?.[payment.id] !== undefined;
  // Invoices that need less than before leave the difference to this one.
  const rests = new Map(others.filter(hasRest).map((other) => [other, partIn(other, payment)]));
  if (others.length || hasRest(invoice)) rests.set(invoice, addMoney(partIn(invoice, payment), amount));

  for (const [{ id, payment_rests }, rest] of rests)
    invoices(context).change(id, { payment_rests: { ...payment_rests, [payment.id]: rest } });
  for (const { id, payment_ids } of [...others, invoice])
    invoices(context).change(id, { payment_ids: [...new Set([...payment_ids, payment.id])] });
}

/** The payments assigned to an invoice, and those that can be. */
export const invoicePaymentCodes: Area = {
  codes: {
    invoice_payments: {
      needs: SEES_MONEY,
      get: (request, context) => {
        // An item may have been paid twice. The invoice doesn't need the second payment.
        const used = usedPayments(context, currentInvoice(context, request['iid'])).filter(
          ({ part, refunded }) => part || refunded,
        );
        return pageOf(latestFirst(used), request).map((payment) => ({
          date: payment.date,
          amount: payment.refunded ? payment.amount : payment.part,
          type: typeText(context, payment, payment.part),
          ...(payment.refunded && { status: 'refunded' }),
          ...refundFields(context, payment),
        }));
      },
    },
    assign_payment: { needs: SEES_MONEY, set: assign },
    invoice_assign_payments: {
      needs: SEES_MONEY,
      get: (request, context) => {
        // A removed client may have made payments before.
        const clientId = idOf(request['client_id']) ?? '';
        if (!clientVisibilityTest(context)(clientId)) throw refuse(NOT_ALLOWED);
        const [nameOf, isTheirs] = [clientNames(context), onAccountOf(context, clientId)];
        const invoice = request['iid'] ? currentInvoice(context, request['iid']) : undefined;
        const assignable = assignableTo(context, invoice);
        const offered = latestFirst(payments(context).where(isTheirs))
          .map((payment) => ({ payment, ...assignable(payment) }))
          .filter(({ amount }) => amount > 0);
        // Those that another invoice would lose come last.
        const free = offered.filter(({ takenFrom }) => !takenFrom);
        const taken = offered.filter(({ takenFrom }) => takenFrom);
        return pageOf([...free, ...taken], request).map(({ payment, amount, takenFrom }) => ({
          id: payment.id,
          date: payment.date,
          category_id: payment.category_id,
          type:
            typeText(context, payment, amount) +
            (takenFrom ? `, counted for invoice #${takenFrom.prefix}${takenFrom.number}` : ''),
          clients: nameOf(payment.client_id),
          amount: context.price(amount),
          taken_from: takenFrom?.id ?? '',
        }));
      },
    },
  },
};
