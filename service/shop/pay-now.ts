import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { isEnough } from '../../src/app/shop/pay-now/least-payment.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { signOf } from '../core/countries.ts';
import { refuse } from '../core/refusal.ts';
import { flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn } from '../finances/fields.ts';
import { dueOf, ledgerOf } from '../finances/ledger.ts';
import { collect, collectionRefusal } from '../finances/stored-ways.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isPaypalOnly, takesPaypal } from '../settings/provider-options.ts';

/** A payment that was made, by the name that the app has given to the client's yes. */
interface Made {
  readonly client_id: string;
  readonly payment_key: string;
  readonly amount: number;
}

const TOO_LITTLE = 'Amount must be above 0';

/** How the signed-in client can pay any amount, whenever they like. The money of a family is its main account's. */
function waysNow(context: Context): { readonly stored: boolean; readonly paypal: boolean } {
  const { payment_gateway } = context.business;
  const { parent_family_account_id: parent } = context.clients.get(context.clientId ?? '');
  const isOpen = !clientArea(context).disallow_clients_custom_pay && !parent;
  return {
    // Paysmart takes only what was set up with it.
    stored: isOpen && Boolean(payment_gateway) && payment_gateway !== Gateway.PAYSMART,
    paypal: isOpen && takesPaypal(context),
  };
}

const newestPayment = (context: Context): string =>
  ledgerOf(context, context.clientId ?? '').payments.at(-1)?.id ?? '';

/** With `newest_payment`, which the client has seen, nobody pays in one window what they have just paid in another. */
export function demandPayNow(context: Context, way: 'stored' | 'paypal', request: Fields): void {
  if (!waysNow(context)[way]) throw refuse("This can't be paid like that.");
  const seen = request['newest_payment'];
  if (seen !== undefined && text(seen) !== newestPayment(context))
    throw refuse('Your payments have changed meanwhile. Please check what is due before you pay.');
}

function pay(request: Fields, context: Context): void {
  const client_id = context.clientId ?? '';
  const amount = amountIn(request['amount'], TOO_LITTLE);
  if (!isEnough(amount)) throw refuse(TOO_LITTLE);
  const payment_key = text(request['payment_key']);
  const made = context.collection<Made>('client_payment_made');
  const isSame = (other: Made) => other.client_id === client_id && other.payment_key === payment_key;
  // The answer to the first request was lost.
  if (payment_key && made.where(isSame).some((other) => other.amount === amount)) return;
  demandPayNow(context, 'stored', request);
  if (isPaypalOnly(context)) throw refuse('This can only be paid with PayPal.');
  if (!collect(context, { client_id, amount, category_id: '', notes: 'Payment Online' }))
    throw collectionRefusal(context, client_id);
  if (payment_key) made.add({ client_id, payment_key, amount });
}

export const payNow: Area = {
  codes: {
    payment_online: {
      who: 'client',
      get: (_request, context) => {
        const { stored, paypal } = waysNow(context);
        const { currency } = context.business;
        return {
          allow_clientpay_payments: flag(stored),
          allow_paypal_payments: flag(paypal),
          allow_clientpay_payments_text: null,
          ...(!clientArea(context).hide_payments && dueOf(ledgerOf(context, context.clientId ?? ''))),
          currsign: signOf(currency),
          currency,
          newest_payment: newestPayment(context),
        };
      },
    },
    save_client_payment: { who: 'client', errorField: 'errors', set: pay },
  },
};
