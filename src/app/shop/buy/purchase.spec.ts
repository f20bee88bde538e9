import { setClock } from '@core/records/clock';
import { formatMoney } from '@core/records/money';
import { type StoreItem, StoreMembershipModel, StorePackageModel, withDiscount } from '../store-item.model';
import { lastDayOf, questionAbout, toBuyItem, toPurchase } from './purchase';

const quarter = {
  ...{ id: '2', name: 'Quarter', price: 17.5, duration: '12 Weeks', duration_f: '12 Weeks' },
  ...{ payment_period: '7', membership_full_cost: 210, startDate: '2025-03-10' },
};
const member = (more: object = {}) => new StoreMembershipModel({ ...quarter, ...more });
const upfront = { membership_once_off_purchase: true };
const pack = new StorePackageModel({ id: '1', price: 50, count_sessions: -1, count_classes: 10 });

beforeEach(() => setClock('2025-03-10 23:30'));
afterEach(() => setClock());

it.each<[StoreItem, string, string]>([
  [pack, 'package for $50.00', 'now'],
  [
    withDiscount(pack, 'A', { discount: 15, success: '15% <off>' }),
    'package for $42.50 (15% &lt;off&gt;)',
    'now',
  ],
  [member({ ...upfront, startDate: '2025-03-11' }), 'membership with upfront payment $210.00', 'now'],
  [
    withDiscount(member(upfront), 'A', { discount: 15, success: '15% off' }),
    'membership with upfront payment $178.50 (15% off)',
    'now',
  ],
])('asks for the yes to %j: %s, paid %s', (item, what, when) => {
  const then = when === 'now' ? '<br/>The payment will be processed immediately.' : '';
  expect(questionAbout(item, (amount) => formatMoney('$', amount))).toBe(
    `Are you sure you want to purchase this ${what}?${then}`,
  );
});

it.each<[object, string]>([
  [{}, 'You will pay this 12 times, $210.00 in all.'],
  [{ duration_f: '1 Week' }, ''],
  [{ duration: 'Weekly rollover' }, 'You will pay this until the membership is cancelled.'],
  [
    { duration: 'Weekly rollover', minimal_term: 3 },
    'You will pay this until the membership is cancelled, after 3 payments at the earliest.',
  ],
])('says to what a membership with %j binds: %s', (more, bound) => {
  const question = `Are you sure you want to purchase this membership for $17.50 per week?${bound && '<br/>'}${bound}`;
  const ask = (item: StoreItem) => questionAbout(item, (amount) => formatMoney('$', amount));
  expect(ask(member(more))).toBe(`${question}<br/>The first payment will be processed immediately.`);
  expect(ask(member({ ...more, startDate: '2025-03-11' }))).toBe(question);
});

it.each<[object, string | undefined]>([
  [{}, '2025-06-01'],
  [{ payment_period: '30', duration_f: '12 Months' }, '2026-03-09'],
  [{ duration: 'Weekly rollover' }, undefined],
  [{ duration_f: 'For good' }, undefined],
  [{ payment_period: 'soon' }, undefined],
])('ends a membership with %j on %s', (more, day) => {
  expect(lastDayOf(member(more))).toBe(day);
});

it('asks for what the client has agreed to, also by the form in which they give a way to pay', () => {
  const item = withDiscount(member(upfront), 'A', { discount: 15, discount_id: '9' });
  const yes = { purchase_key: 'k', has_duplicate: 0 } as const;
  const purchase = toPurchase(item, yes);
  expect(purchase).toMatchObject({
    ...{
      mode: 'membership',
      item_id: '2',
      total: 14.88,
      promocode: 'A',
      discount_id: '9',
      purchase_key: 'k',
    },
    ...{
      membership_once_off_purchase: true,
      membership_start_date: '2025-03-10',
      expiry_date: '01 June, 2025',
    },
  });
  // The form sets up one payment, not twelve.
  expect(toBuyItem(item, yes, true)).toEqual({
    ...{ id: '2', name: 'Quarter', total: 178.5, discountId: '9', startDate: '2025-03-10', purchase },
  });
  expect(toPurchase(pack, yes)).toMatchObject({ count_sessions: -1, count_classes: 10, total: 50 });
  // A code that was typed and never checked is none.
  expect(toPurchase(new StorePackageModel({ ...pack, promoCode: 'B' }), yes)['promocode']).toBeUndefined();
});
