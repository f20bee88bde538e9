/*
 * Covers connecting, disconnecting and tuning payment gateways on one settings page. The first
 * table runs with the default business, and the other two sit in describe blocks that choose the
 * gateway the page should show.
 */
import { test } from '../test.ts';
import { writes } from './writes.ts';

/**
 * Holds two fields to spread into cases and is not a browser page. The Stripe case has an arrow
 * parameter of the same name that hides it.
 */
const page = { at: '/setting-payment-integration', form: 'app-setting-payment-integration' };

writes({
  'PayPal connected': {
    ...page,
    sends: 'payment_gateway_setting',
    to: ['Connect with Paypal'],
    fill: { 'PayPal email address': 'pay@example.com' },
    taps: ['Save'],
  },
  'Stripe disconnected': {
    ...page,
    sends: 'payment_gateway_setting',
    taps: ['Disconnect', (page) => page.getByRole('checkbox'), 'Disconnect Stripe'],
  },
});

test.describe('gocardless', () => {
  // Applies to the tests of this describe block alone, so the table above keeps its own business.
  test.use({ business: { payment_gateway: 'gocardless' } });
  writes({
    'GoCardless disconnected': { ...page, sends: 'disconnect_gocardless', taps: ['Disconnect', 'Yes'] },
    'the retry settings for GoCardless': {
      ...page,
      sends: 'gc_set_auto_retry_failed_payment_days',
      to: ['Options'],
      fill: { 'For failed payments': '3' },
      taps: ['Save'],
    },
  });
});

test.describe('ezidebit', () => {
  test.use({ business: { payment_gateway: 'ezidebit' } });
  writes({
    'Ezidebit disconnected': { ...page, sends: 'payment_gateway_setting', taps: ['Disconnect', 'Yes'] },
  });
});
