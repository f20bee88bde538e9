/*
 * Lets a signed-in client pay an amount of their choice with the stored payment method, and tells
 * the app which ways to pay are offered. The page first reads the methods, the amounts due and the
 * id of the newest payment, and sends that id back when paying. Two guards prevent double
 * payments: a key recognises a repeated request, and the newest payment reveals one made
 * elsewhere. The second guard is exported, so that other ways of paying can apply it too.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { isPayable } from '../../src/app/shop/pay-now/minimum-payment.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { signOf } from '../core/countries.ts';
import { refuse } from '../core/refusal.ts';
import { flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn } from '../finances/fields.ts';
import { dueOf, ledgerOf } from '../finances/ledger.ts';
import { collect } from '../finances/collect.ts';
import { seesOwnMoney } from '../finances/rights.ts';
import { collectionRefusal } from '../finances/stored-payment-methods.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isPaypalOnly, takesPaypal } from '../settings/provider-options.ts';

/** A completed payment, with the key by which the app identifies it. */
interface CompletedPayment {
  readonly client_id: string;
  /**
   * Chosen by the app for each payment and sent again unchanged if the request is repeated.
   */
  readonly payment_key: string;
  readonly amount: number;
}

const TOO_LITTLE = 'Amount must be above 0';

/** Whether the signed-in client can pay any amount at any time. In a family, only the master account can. */
function payNowMethods(context: Context): { readonly stored: boolean; readonly paypal: boolean } {
  const { payment_gateway } = context.business;
  const { parent_family_account_id: parent } = context.clients.get(context.self);
  // Either condition closes both methods at once: the business has disabled free payments, or the
  // client belongs to another account in the family.
  const isOpen = !clientArea(context).disallow_clients_custom_pay && !parent;
  return {
    // Paysmart only collects payments that were set up with it.
    stored: isOpen && Boolean(payment_gateway) && payment_gateway !== Gateway.PAYSMART,
    paypal: isOpen && takesPaypal(context),
  };
}

/**
 * Relies on the ledger listing payments from oldest to newest. A client without payments gets an
 * empty string, which can be sent back and compared like an id.
 */
const newestPayment = (context: Context): string => ledgerOf(context, context.self).payments.at(-1)?.id ?? '';

/** Rejects the payment if the client has paid since `newest_payment`, e.g. in another window. */
export function requirePayNow(context: Context, method: 'stored' | 'paypal', request: Fields): void {
  if (!payNowMethods(context)[method]) throw refuse("You can't pay this way.");
  const seen = request['newest_payment'];
  // A request without newest_payment skips this check, so only senders that pass it are protected
  // from outdated pages.
  if (seen !== undefined && text(seen) !== newestPayment(context))
    throw refuse(
      "Your payments have changed since you opened this page. Please check what's due before you pay.",
    );
}

function pay(request: Fields, context: Context): void {
  const client_id = context.self;
  const amount = amountIn(request['amount'], TOO_LITTLE);
  if (!isPayable(amount)) throw refuse(TOO_LITTLE);
  const payment_key = text(request['payment_key']);
  const completed = context.collection<CompletedPayment>('client_payment_made');
  // The amount is compared separately. If 20 was paid with key 'a', then 20 with 'a' is a repeat
  // and returns quietly, but 30 with 'a' goes on to the checks below.
  const isSame = (other: CompletedPayment) =>
    other.client_id === client_id && other.payment_key === payment_key;
  // A repeated request: the reply to the first one was lost.
  if (payment_key && completed.where(isSame).some((other) => other.amount === amount)) return;
  // Has to follow the search for a repeat: the first request changed the newest payment, so its
  // repetition would be refused here instead of being answered as successful.
  requirePayNow(context, 'stored', request);
  if (isPaypalOnly(context)) throw refuse('This can only be paid with PayPal.');
  // A falsy result means that nothing was collected, and collectionRefusal then supplies the
  // reason shown to the client.
  if (!collect(context, { client_id, amount, category_id: '', notes: 'Payment Online' }))
    throw collectionRefusal(context, client_id);
  // Recorded only after the payment succeeded. If it were done earlier, retrying a failed payment
  // with the same key would look like success without any money being collected.
  if (payment_key) completed.add({ client_id, payment_key, amount });
}

export const payNow: Area = {
  codes: {
    payment_online: {
      who: 'client',
      get: (_request, context) => {
        const { stored, paypal } = payNowMethods(context);
        const { currency } = context.business;
        // If the client may not see their own finances, the spread value is false, which adds no
        // fields, so the amounts due are missing from the reply.
        return {
          allow_clientpay_payments: flag(stored),
          allow_paypal_payments: flag(paypal),
          allow_clientpay_payments_text: null,
          ...(seesOwnMoney(context) && dueOf(ledgerOf(context, context.self))),
          currsign: signOf(currency),
          currency,
          newest_payment: newestPayment(context),
        };
      },
    },
    save_client_payment: { who: 'client', errorField: 'errors', set: pay },
  },
};
