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
});
