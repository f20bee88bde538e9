/*
 * Refunds a payment and, if asked to, takes back what it was for. Refusals come first, then a
 * question may be returned in place of a refund, and records change after that. The answer arrives
 * as a new request, so the sold item is looked up afresh and compared with the sold_id sent along.
 */
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Area } from '../core/area.ts';
import { refuse } from '../core/refusal.ts';
import { flag, text } from '../core/values.ts';
import { refundPayment } from '../finances/give-back.ts';
import { balanceOf, ledgerOf, payments, received } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { bookAsked } from '../finances/whose-money.ts';
import { soldWith } from './sold.ts';

export const refunds: Area = {
  codes: {
    payment_refund: {
      needs: TAKES_MONEY,
      set: (request, context) => {
        const payment = bookAsked(context, payments, request['payment_id']);
        if (payment.refunded) throw refuse('This payment has been refunded already.');
        if (!PaymentTypeConstants.REFUNDABLE.includes(payment.type) || !received(payment))
          throw refuse("This payment can't be refunded.");
        const sold = soldWith(context, payment);
        // A colleague may have sold or ended something since the user was asked.
        const isOther = 'sold_id' in request && text(request['sold_id']) !== (sold?.id ?? '');
        if (request['end_sold'] === 'ask' || isOther) {
          if (sold) {
            const { id, name, is_over, booked, stays_paid } = sold;
            const error = 'Please say whether the client keeps what this was paid for.';
            return { error, sold_id: id, sold: name, is_over, booked, stays_paid };
          }
          // With 20 received and a balance of -20, 40 would be owed after the refund. With a
          // balance of 20 or more nothing would be, and the refund goes ahead without a question.
          const owed = received(payment) - balanceOf(ledgerOf(context, payment.client_id));
          if (owed > 0) return { error: 'It is owed again then.', owed: context.price(owed) };
        }
        refundPayment(context, payment);
        // An "ask" gets this far only if nothing was sold, so it can't end anything.
        if (flag(request['end_sold'])) sold?.end();
        return undefined;
      },
    },
  },
};
