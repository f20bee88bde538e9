import { addMoney } from '../../src/app/core/records/money.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { idOf, pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientNames } from '../finances/former-clients.ts';
import { invoices, totalOf } from '../finances/invoice-record.ts';
import { isPending, payments, received } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { typeTitle } from '../finances/payment-types.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { refundFields } from '../finances/transactions.ts';
import { accounts, onAccountOf } from '../finances/account-of.ts';
import { currentInvoice, invoiceByNumber, paidOf, paymentsOn } from './current-invoice.ts';

const assignedIn = (context: Context) =>
  new Set(
    invoices(context)
      .all()
      .flatMap(({ payment_ids }) => payment_ids),
  );

/** The amount received, or expected from a pending payment. */
const amountOf = (payment: Payment) => (isPending(payment) ? payment.amount : received(payment));

function assign(request: Fields, context: Context): void {
  const invoice = currentInvoice(context, request['iid']);
  const payment = payments(context).get(request['pid']);
  // The request was repeated as the reply was lost.
  if (invoice.payment_ids.includes(payment.id)) return;
  const accountFor = accounts(context);
  if (accountFor(payment) !== accountFor(invoice)) throw refuse('This payment is from another client.');
  if (assignedIn(context).has(payment.id)) throw refuse('This payment is already assigned to an invoice.');
  const { paid, pending } = paidOf(context, invoice);
  if (amountOf(payment) <= 0) throw refuse('No money was received from this payment.');
  if (amountOf(payment) > addMoney(totalOf(invoice), -paid, -pending))
    throw refuse('This payment is more than the amount owed on the invoice.');
  invoices(context).change(invoice.id, { payment_ids: [...invoice.payment_ids, payment.id] });
}

/** The payments assigned to an invoice, and those that can be. */
export const invoicePaymentCodes: Area = {
  codes: {
    invoice_payments: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const rows = paymentsOn(context, invoiceByNumber(context, request['iid']));
        return pageOf(latestFirst(rows), request).map((payment) => ({
          date: payment.date,
          amount: payment.refunded ? payment.amount : amountOf(payment),
          type: typeTitle(payment.type) + (isPending(payment) ? ', on its way' : ''),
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
        const assigned = assignedIn(context);
        const free = payments(context).where(
          (payment) => isTheirs(payment) && amountOf(payment) > 0 && !assigned.has(payment.id),
        );
        return pageOf(latestFirst(free), request).map((payment) => ({
          id: payment.id,
          date: payment.date,
          category_id: payment.category_id,
          type: typeTitle(payment.type),
          clients: nameOf(payment.client_id),
          amount: context.price(amountOf(payment)),
        }));
      },
    },
  },
};
