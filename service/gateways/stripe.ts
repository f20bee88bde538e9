/*
 * Lets a client's Stripe cards be listed, added, removed and made the default, all through the
 * manage_stripe code, where the request's action picks the handler. Handlers work out the payer
 * from the request first and look only among that payer's cards. Full card numbers don't arrive
 * here: the browser script served by this area turns them into a token, from which addCard reads
 * brand, last four digits and expiry. The default is a flag in a card's extra data.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import {
  FOR_CLIENTS,
  requestedPayer,
  paymentMethodsOf,
  paymentMethods,
} from '../finances/stored-payment-methods.ts';
import type { PaymentMethod } from '../finances/stored-payment-methods.ts';
import { serveScript } from './stand-ins.ts';
import { removePaymentMethods, storePaymentMethod } from './gateway-payment-methods.ts';

const { STRIPE } = Gateway;

/** The demo card field's token: brand, last digits, expiry month and year, and a random part. */
const TOKEN = /^tok_([A-Za-z]+)_(\d{4})_(\d\d)_(\d{4})_\w+$/;
/** Ending of a card number that the card field accepts, but that is declined when storing it. */
const DECLINED_WHEN_STORED = '0341';

/** The client's data at Stripe. The key is public. */
export function stripeData(context: Context, clientId: string): object {
  const cards = paymentMethodsOf(context, clientId, STRIPE);
  // Cards are stored without the flag, so until a default is chosen the first card counts as it.
  // Without any cards this is undefined, hence the optional access below.
  const defaultCard = cards.find(({ extra }) => extra['is_default']) ?? cards[0];
  return {
    stripe_publishable_key: 'pk_test_demo',
    card_details: cards.length ? { name: defaultCard?.card?.name } : null,
    cards: cards.map(({ id, card, extra }) => ({
      id,
      is_default: id === defaultCard?.id ? 1 : 0,
      card_brand: extra['brand'],
      card_last4: card?.ccnumber,
      card_exp_month: card?.exp_month,
      card_exp_year: card?.exp_year,
    })),
  };
}

export const stripe: Area = {
  codes: {
    manage_stripe: {
      ...FOR_CLIENTS,
      set: byMode(
        {
          [Gateway.GET_ACTION]: (request, context) =>
            stripeData(context, requestedPayer(context, request).id),
          [Gateway.ADD_ACTION]: addCard,
          // The requested card is looked up first, so an unknown id is refused before anything
          // changes. Then the flag is written to all of the payer's cards, which leaves exactly
          // one default. The rest of extra is spread back in to keep the brand.
          [Gateway.SET_DEFAULT_ACTION]: (request, context) => {
            const { id } = requestedCard(context, request);
            for (const { id: other, extra } of paymentMethodsOf(
              context,
              requestedPayer(context, request).id,
              STRIPE,
            ))
              paymentMethods(context).change(other, {
                extra: { ...extra, is_default: other === id ? 1 : 0 },
              });
          },
          [Gateway.DELETE_ACTION]: (request, context) =>
            removePaymentMethods(context, requestedPayer(context, request).id, STRIPE, [
              requestedCard(context, request),
            ]),
        },
        'action',
      ),
    },
  },
  routes: (app) => serveScript(app, '/providers/stripe/v3/', 'stripe.js'),
};

function addCard(request: Fields, context: Context): void {
  const { id: client_id, first, last } = requestedPayer(context, request);
  // tok_Visa_4242_12_2026_ab12cd34 gives Visa, 4242, 12 and 2026. A token that doesn't match
  // leaves brand undefined, which is refused below like a declined card.
  const [, brand, ccnumber = '', exp_month = '', exp_year = ''] =
    TOKEN.exec(text(request['stripe_card_id'])) ?? [];
  if (!brand || ccnumber === DECLINED_WHEN_STORED) throw refuse('Your card was declined.');
  const card = { name: `${first} ${last}`, ccnumber, exp_month, exp_year };
  storePaymentMethod(context, { client_id, gateway: STRIPE, card, extra: { brand } }, false);
}

/**
 * Searches only the payer's own cards, so another client's card id is refused just like that of a
 * removed card.
 */
function requestedCard(context: Context, request: Fields): Stored<PaymentMethod> {
  const { id } = requestedPayer(context, request);
  const card = paymentMethodsOf(context, id, STRIPE).find((method) => method.id === text(request['card_id']));
  if (!card) throw refuse('This card is no longer stored.');
  return card;
}
