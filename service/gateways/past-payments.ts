/*
 * Answers a client's request for past payments with one page of rows, newest first. It takes the
 * ledger's payments on the requested account, leaves out those recorded by hand, and marks
 * refunded ones with an icon beside the amount.
 */
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { pageOf } from '../core/values.ts';
import { payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isRecordedByHand } from '../finances/payment-types.ts';
import { FOR_CLIENTS, requestedAccount } from '../finances/stored-payment-methods.ts';
import { refundText, transactionWriter } from '../finances/transactions.ts';
import { onAccountOf } from '../finances/account-of.ts';

/** Ezidebit's page in the app reads the refund from this icon's title. */
const refundIcon = (payment: Payment, context: Context) =>
  payment.refunded ? ` <i class="fa fa-undo" data-original-title="${refundText(context, payment)}"></i>` : '';

/** The client's payments collected by providers. */
export const pastPayments: Area = {
  codes: {
    past_clientpay_payments: {
      ...FOR_CLIENTS,
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const isTheirs = onAccountOf(context, requestedAccount(context, request).id);
        const collected = payments(context).where(
          (payment) => isTheirs(payment) && !isRecordedByHand(payment.type),
        );
        const write = transactionWriter(context);
        // Sorting comes before paging, so that pages follow the date order, and formatting comes
        // last, so that it is done for the requested page alone. `amount` must follow the spread
        // to replace the writer's own value, while payment_formatted_trans keeps the row without
        // the icon.
        return pageOf(latestFirst(collected), request).map((payment) => ({
          ...write(payment),
          amount: context.price(payment.amount) + refundIcon(payment, context),
          notes: payment.notes,
          payment_formatted_trans: write(payment),
        }));
      },
    },
  },
};
