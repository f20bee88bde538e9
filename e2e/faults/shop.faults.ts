import { writes } from './writes.ts';

writes({
  'something bought in the store': {
    who: 'client@example.com',
    sends: 'client_store_buy_item',
    to: ['Store', /^Memberships/, 'Buy Silver'],
    form: 'app-membership-detail',
    fill: { 'I accept the': true },
    taps: ['Buy', 'Yes'],
  },
  'a payment of any amount': {
    who: 'client@example.com',
    sends: 'save_client_payment',
    to: ['Finances', 'Make Payment', '4', '5'],
    form: 'app-client-paynow-page',
    adds: true,
    taps: ['Pay with Card', 'Yes'],
  },
});
