/*
 * Gives each client whose payment type is Stripe one stored card, taking brands and last digits in
 * turn from a short list.
 */
import { addMonths, format } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Context } from '../core/context.ts';
import { storePaymentMethod } from '../gateways/gateway-payment-methods.ts';

const CARDS = [
  ['Visa', '4242'],
  ['MasterCard', '4444'],
  ['Visa', '1881'],
  ['AmericanExpress', '0005'],
] as const;

/** Stores a card for each client who pays by card. */
export function addStoredCards(context: Context): void {
  const payers = context.clients.where(({ force_clientpay_type }) => force_clientpay_type === Gateway.STRIPE);
  for (const [index, { id: client_id, first, last }] of payers.entries()) {
    const [brand, ccnumber] = CARDS[index % CARDS.length] ?? CARDS[0];
    // Stays between 5 and 44 months ahead, so no card has expired: index 0 gives 5, index 5 gives
    // 40, and index 6 gives 7, as 42 % 40 is 2.
    const expiry = addMonths(context.now, 5 + ((index * 7) % 40));
    const card = {
      name: `${first} ${last}`,
      ccnumber,
      exp_month: format(expiry, 'MM'),
      exp_year: format(expiry, 'yyyy'),
    };
    storePaymentMethod(context, { client_id, gateway: Gateway.STRIPE, card, extra: { brand } });
  }
}
