/*
 * Handles the request to refund a payment, in one or two steps. It first refuses payments that
 * can't be refunded, then looks up what was sold with the payment. If the user asks, or answered
 * about a different item, it replies with a question and changes nothing; otherwise it refunds,
 * and ends the item if told to.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, text } from '../core/values.ts';
import { accounts, requestedRecord } from '../finances/account-of.ts';
import { balanceOf, ledgerOf, payments, received } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { isProviderConnected, refundPayment } from '../packages/refund-item.ts';
import { soldWith } from './sold-item.ts';

/**
 * Returns what the user has to decide before the refund, or undefined if nothing was sold with the payment and the client
 * won't owe anything.
 */
function questionOf(context: Context, payment: Stored<Payment>): object | undefined {
  const sold = soldWith(context, payment);
  // Tries the refund in a preview to read the balance it would leave with the item still charged.
  // A negative balance is debt: -11 becomes an `owed` of $11.00, while 0 or credit gives none.
  const balance = context.service.store.preview(() => {
    refundPayment(context, payment);
    return balanceOf(ledgerOf(context, accounts(context)(payment)));
  });
  const owed = balance < 0 ? context.price(-balance) : undefined;
  if (!sold) return owed ? { owed } : undefined;
  const { id: sold_id, name, is_over, booked } = sold;
  return { sold_id, sold: name, is_over, booked, owed };
}

export const refunds: Area = {
  codes: {
    payment_refund: {
      needs: TAKES_MONEY,
      set: (request, context) => {
        const payment = requestedRecord(context, payments, request['payment_id']);
        // A payment marked as refunded passes if some of it still counts as received.
        if (payment.refunded && !received(payment)) throw refuse('This payment has already been refunded.');
        if (!PaymentTypeConstants.REFUNDABLE.includes(payment.type) || !received(payment))
          throw refuse("This payment can't be refunded.");
        if (!isProviderConnected(context, payment)) {
          const provider = payment.type === Gateway.STRIPE ? 'Stripe' : 'GoCardless';
          throw refuse(
            `${provider} is no longer connected. Refund this payment on ${provider}'s website, then remove it here.`,
          );
        }
        const sold = soldWith(context, payment);
        // A colleague may have sold or ended something since the user was asked.
        const isOther = 'sold_id' in request && text(request['sold_id']) !== (sold?.id ?? '');
        if (request['end_sold'] === 'ask' || isOther) {
          const question = questionOf(context, payment);
          // With nothing to decide, 'ask' carries on to the refund below.
          if (question)
            return { error: 'Please choose whether the client owes this amount again.', ...question };
        }
        refundPayment(context, payment);
        // Otherwise the item and its charge stay, so the client owes for it again.
        if (flag(request['end_sold'])) sold?.end();
        return undefined;
      },
    },
  },
};
