import { addMoney } from '../../src/app/core/records/money.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientNames } from '../finances/former-clients.ts';
import { invoices, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { isPending, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { typeTitle } from '../finances/payment-types.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { refundFields } from '../finances/transactions.ts';
import { accounts, onAccountOf } from '../finances/account-of.ts';
import {
  amountOf,
  currentInvoice,
  invoicesWith,
  paidOf,
  usedPayments,
  withCurrentItems,
} from './current-invoice.ts';

/** Returns a function that calculates how much of a payment an invoice uses. */
function partUsed(context: Context) {
  const current = withCurrentItems(context);
  return (invoice: Stored<Invoice>, payment: Stored<Payment>): number =>
    usedPayments(context, current(invoice)).find(({ id }) => id === payment.id)?.part ?? 0;
}

function dueOn(context: Context, invoice: Invoice): number {
  const { paid, pending } = paidOf(context, invoice);
  return addMoney(totalOf(invoice), -paid, -pending);
}

/**
 * Returns a function that adds to a payment which `part` of it can still be assigned to an invoice. If other invoices have
 * used it too, that is no more than is `due`.
 */
function withRest(context: Context, due = Infinity) {
  const usedIn = partUsed(context);
  return (payment: Stored<Payment>) => {
    const used = invoicesWith(context, payment).map((invoice) => -usedIn(invoice, payment));
    const rest = addMoney(amountOf(payment), ...used);
    return { ...payment, part: used.length ? Math.min(rest, due) : rest };
  };
}

function typeText(context: Context, payment: ReturnType<ReturnType<typeof withRest>>): string {
  const [type, whole] = [typeTitle(payment.type), amountOf(payment)];
  return [type, payment.part < whole && `part of ${context.price(whole)}`, isPending(payment) && 'on its way']
    .filter(Boolean)
    .join(', ');
}

function assign(request: Fields, context: Context): void {
  const invoice = currentInvoice(context, request['iid']);
  const payment = payments(context).get(request['pid']);
  const accountFor = accounts(context);
  if (accountFor(payment) !== accountFor(invoice)) throw refuse('This payment is from another client.');
  if (amountOf(payment) <= 0) throw refuse('No money was received from this payment.');
  const due = dueOn(context, invoice);
  const { part: rest } = withRest(context, due)(payment);
  // The request was repeated as the reply was lost.
  if (rest <= 0 && invoice.payment_ids.includes(payment.id)) return;
  if (rest <= 0) throw refuse('This payment is already assigned to an invoice.');
  if (rest > due) throw refuse('This payment is more than the amount owed on the invoice.');
  const usedIn = partUsed(context);
  const part = addMoney(usedIn(invoice, payment), rest);
  const others = invoicesWith(context, payment).filter(({ id }) => id !== invoice.id);
  const reserve = ({ id, payment_rests }: Stored<Invoice>, amount: number) =>
    invoices(context).change(id, { payment_rests: { ...payment_rests, [payment.id]: amount } });
  // An invoice that needs less than it once did leaves the difference to this one.
  for (const other of others) if (other.payment_rests?.[payment.id]) reserve(other, usedIn(other, payment));
  if (others.length) reserve(invoice, part);
  invoices(context).change(invoice.id, { payment_ids: [...new Set([...invoice.payment_ids, payment.id])] });
}

/** The payments assigned to an invoice, and those that can be. */
export const invoicePaymentCodes: Area = {
  codes: {
    invoice_payments: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const used = usedPayments(context, currentInvoice(context, request['iid']));
        return pageOf(latestFirst(used), request).map((payment) => ({
          date: payment.date,
          amount: payment.refunded ? payment.amount : payment.part,
          type: typeText(context, payment),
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
        const due = request['iid'] ? dueOn(context, currentInvoice(context, request['iid'])) : undefined;
        const free = payments(context)
          .where(isTheirs)
          .map(withRest(context, due))
          .filter(({ part }) => part > 0);
        return pageOf(latestFirst(free), request).map((payment) => ({
          id: payment.id,
          date: payment.date,
          category_id: payment.category_id,
          type: typeText(context, payment),
          clients: nameOf(payment.client_id),
          amount: context.price(payment.part),
        }));
      },
    },
  },
};
