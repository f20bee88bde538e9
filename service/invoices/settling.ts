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

/** Returns a function that adds to a payment which `part` of it can still be assigned to an invoice. */
function withRest(context: Context) {
  const current = withCurrentItems(context);
  return (payment: Stored<Payment>) => {
    const usedIn = (invoice: Stored<Invoice>) =>
      invoice.payment_rests?.[payment.id] ??
      usedPayments(context, current(invoice)).find(({ id }) => id === payment.id)?.part ??
      0;
    const used = invoicesWith(context, payment).map((invoice) => -usedIn(invoice));
    return { ...payment, part: addMoney(amountOf(payment), ...used) };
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
  const { part: rest } = withRest(context)(payment);
  // The request was repeated as the reply was lost.
  if (rest <= 0 && invoice.payment_ids.includes(payment.id)) return;
  if (rest <= 0) throw refuse('This payment is already assigned to an invoice.');
  const { paid, pending } = paidOf(context, invoice);
  if (rest > addMoney(totalOf(invoice), -paid, -pending))
    throw refuse('This payment is more than the amount owed on the invoice.');
  const { payment_ids, payment_rests = {} } = invoice;
  const total = addMoney(payment_rests[payment.id] ?? 0, rest);
  const isRest = invoicesWith(context, payment).length > 0;
  invoices(context).change(invoice.id, {
    payment_ids: [...new Set([...payment_ids, payment.id])],
    ...(isRest && { payment_rests: { ...payment_rests, [payment.id]: total } }),
  });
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
        const free = payments(context)
          .where(isTheirs)
          .map(withRest(context))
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
