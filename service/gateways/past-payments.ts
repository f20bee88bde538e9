import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { pageOf } from '../core/values.ts';
import { payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isByHand } from '../finances/payment-types.ts';
import { FOR_CLIENTS, requestedPayer } from '../finances/stored-ways.ts';
import { refundText, writer } from '../finances/transactions.ts';
import { onAccountOf } from '../finances/whose-money.ts';

/** Ezidebit's page reads from it what was given back. */
const refundSign = (payment: Payment, context: Context) =>
  payment.refunded ? ` <i class="fa fa-undo" data-original-title="${refundText(context, payment)}"></i>` : '';

/** What the payment providers have taken from a client. */
export const pastPayments: Area = {
  codes: {
    past_clientpay_payments: {
      ...FOR_CLIENTS,
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const isTheirs = onAccountOf(context, requestedPayer(context, request).id);
        const taken = payments(context).where((payment) => isTheirs(payment) && !isByHand(payment.type));
        const write = writer(context);
        return pageOf(latestFirst(taken), request).map((payment) => ({
          ...write(payment),
          amount: context.price(payment.amount) + refundSign(payment, context),
          notes: payment.notes,
          payment_formatted_trans: write(payment),
        }));
      },
    },
  },
};
