/*
 * Fills in the payment forms of five gateways and, apart from them, places a PayPal order. The
 * gateway forms sit in a table keyed by gateway, and the loop at the end turns each key into a
 * describe block with a business set up for it. The PayPal case needs no such block, as it
 * switches PayPal on itself while opening.
 */
import { setPaypal } from '../../service/testing/business.ts';
import { Visitor } from '../../service/testing/service.ts';
import { pay } from '../gateways/paying.ts';
import { test } from '../test.ts';
import { type Write, writes } from './writes.ts';

/**
 * The four cases in which a client enters their own details start from this. The Paysmart case
 * does without it and goes through the client list instead.
 */
const asked = { who: 'client@example.com', open: pay };
const CARD = { 'Name on card': 'Hannah Lindqvist', 'Card number': '4242424242424242' };

/**
 * The outer keys do double duty as the title of the describe block and as the payment_gateway
 * value of the business, so renaming one changes the setup and not just the label.
 */
const FORMS: Readonly<Record<string, Record<string, Write>>> = {
  stripe: {
    'a card at Stripe': {
      ...asked,
      sends: 'manage_stripe',
      form: 'app-payment-gateway-stripe-form-component',
      fill: { 'Card number': '4242 4242 4242 4242', 'Expiry date': '12 / 40', 'Security code': '123' },
      taps: ['Save'],
    },
  },
  gocardless: {
    'a mandate': {
      ...asked,
      sends: 'gc_add_bank_account',
      form: 'app-payment-gateway-gocardless-form-component',
      fill: {
        BSB: '062',
        'BSB, second half': '104',
        'Account number': '10492211',
        'If more than one person is required': true,
      },
      taps: ['Save', 'Confirm'],
    },
  },
  ezidebit: {
    'a card at Ezidebit': {
      ...asked,
      sends: 'manage_ezidebit',
      form: 'app-payment-gateway-ezidebit-form-component',
      fill: { ...CARD, 'I agree to the Terms and Conditions': true },
      taps: ['Save'],
    },
  },
  debitsuccess: {
    'a card at Debitsuccess': {
      ...asked,
      sends: 'manage_debitsuccess',
      form: 'app-payment-gateway-debitsuccess-form-component',
      fill: { ...CARD, 'I authorise payments': true, 'I have read the': true },
      taps: ['Save'],
    },
  },
  paysmart: {
    'a recurring payment at Paysmart': {
      sends: 'manage_paysmart',
      to: [
        ...['Clients', 'Client Management', /^Aaliyah Brooks/, 'Finances', 'Paysmart'],
        'Add recurring paysmart payment',
      ],
      form: 'app-payment-gateway-paysmart-form-component',
      fill: {
        ...CARD,
        'Payment name': 'Coaching',
        'Start date': '2099-01-05',
        'Number of payments': '12',
        'Payment amount': '65.5',
        Birthday: '1990-03-12',
        'I authorise Paysmart': true,
        'I accept the': true,
      },
      adds: true,
      taps: ['Save'],
    },
  },
};

writes({
  'a PayPal order': {
    who: 'client@example.com',
    sends: 'client_pay_pall_setup_order',
    open: async (page) => {
      // The browser is signed in as the client, so the setting is changed through a separate owner
      // session. It comes before the goto so that the payment page loads with PayPal already set.
      await setPaypal(await new Visitor(new URL(page.url()).origin).signIn('owner@example.com'));
      await page.goto('/client-finances-paynow');
    },
    to: ['5'],
    form: 'app-client-paynow-page',
    taps: ['Pay', 'Pay with Paypal'],
  },
});

for (const [payment_gateway, forms] of Object.entries(FORMS))
  test.describe(payment_gateway, () => {
    // For the key 'stripe' this gives a business with payment_gateway 'stripe' and country_id
    // '36', and runs one case. A further gateway needs just another entry in FORMS, as long as the
    // same country suits it.
    test.use({ business: { payment_gateway, country_id: '36' } });
    writes(forms);
  });
