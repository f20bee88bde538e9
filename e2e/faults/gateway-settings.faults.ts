import { writes } from './writes.ts';

writes({
  'PayPal connected': {
    sends: 'payment_gateway_setting',
    at: '/setting-payment-integration',
    to: ['Connect with Paypal'],
    form: 'app-setting-payment-integration',
    fill: { 'PayPal email address': 'pay@example.com' },
    taps: ['Save'],
  },
});
