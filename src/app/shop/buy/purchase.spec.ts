/*
 * Pins the texts a client reads before paying and the fields that are sent once they agree. The
 * tests build items from a few shared fixtures, pass them to the functions of the purchase module
 * and compare the resulting text, date or record. The results depend on the current day, so the
 * clock is set before each test to the day on which the sample membership starts.
 */
import { setClock } from '@core/records/clock';
import { formatMoney } from '@core/records/money';
import { type StoreItem, StoreMembershipModel, StorePackageModel, withDiscount } from '../store-item.model';
import {
  type LastPurchase,
  lastDayOf,
  confirmationQuestion,
  duplicateQuestion,
  toBuyItem,
  toPurchase,
} from './purchase';

/**
 * Twelve payments of 17.50 make 210, so the sum of the payments and the full upfront cost agree.
 */
const quarter = {
  id: '2',
  name: 'Quarter',
  price: 17.5,
  duration: '12 Weeks',
  duration_f: '12 Weeks',
  payment_period: '7',
  membership_full_cost: 210,
  startDate: '2025-03-10',
};
const member = (more: object = {}) => new StoreMembershipModel({ ...quarter, ...more });
const upfront = { membership_once_off_purchase: true };
const pack = new StorePackageModel({ id: '1', price: 50, count_sessions: -1, count_classes: 10 });

// This is the start date of `quarter`, so a membership starts today unless a test moves it. The
// late hour doesn't matter, as only days are compared.
beforeEach(() => setClock('2025-03-10 23:30'));
afterEach(() => setClock());

// 15% off 50.00 leaves 42.50, and 15% off 210.00 leaves 178.50. The angle brackets must come out
// escaped, as the question is HTML. The upfront membership that starts tomorrow is still paid now,
// because only payments per period wait for the start date.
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
])('asks to confirm the purchase of %j: %s, paid %s', (item, what, when) => {
  const then = when === 'now' ? '<br/>The payment will be processed immediately.' : '';
  expect(confirmationQuestion(item, (amount) => formatMoney('$', amount))).toBe(
    `Are you sure you want to purchase this ${what}?${then}`,
  );
});

// A single payment adds no sentence, as its total would only repeat the price.
it.each<[object, string]>([
  [{}, "You'll pay this 12 times, $210.00 in total."],
  [{ duration_f: '1 Week' }, ''],
  [{ duration: 'Weekly rollover' }, "You'll pay this until the membership is cancelled."],
  [
    { duration: 'Weekly rollover', minimal_term: 3 },
    "You'll pay this until the membership is cancelled, which is possible after 3 payments.",
  ],
])('says how many payments a membership with %j takes: %s', (more, commitment) => {
  // The line break depends on the commitment, so that an empty one leaves no blank line.
  const question = `Are you sure you want to purchase this membership for $17.50 per week?${commitment && '<br/>'}${commitment}`;
  const ask = (item: StoreItem) => confirmationQuestion(item, (amount) => formatMoney('$', amount));
  expect(ask(member(more))).toBe(`${question}<br/>The first payment will be processed immediately.`);
  // Starting one day after the clock's date removes only the sentence about the first payment.
  expect(ask(member({ ...more, startDate: '2025-03-11' }))).toBe(question);
});

describe('the question before buying an item again', () => {
  const latest = '2025-03-09 18:05:00';
  const bought = 'You got the last one on <b>9 March 2025, 6:05 PM</b>.';
  const again = 'Are you sure you wish to purchase another one?';

  // A null `ends` differs from a missing one: null says that the membership continues, while a
  // missing one adds no line.
  it.each<[LastPurchase, readonly string[]]>([
    [{}, []],
    [{ latest, ends: null }, [bought, 'It continues until it is cancelled.']],
    [{ latest, ends: '2025-06-01' }, [bought, 'It runs until <b>1 June 2025</b>.']],
    [
      { latest, retry_on: '2025-03-12' },
      [
        bought,
        'Its payment was declined, and will be tried again on <b>12 March 2025</b> if it is still owed.',
      ],
    ],
  ])('describes the last purchase %j', (last, notes) => {
    const { message } = duplicateQuestion(member(), last);
    // Drops the first line, which names the item. The others must match in order.
    const [, ...lines] = message?.split('<br/>') ?? [];
    expect(lines).toEqual([...notes, again]);
  });

  it('says that a purchase without a reply has succeeded', () => {
    const consent = { purchase_key: 'k', has_duplicate: 0 } as const;
    // The attempt knew of no earlier purchase, but now there is one, so it has probably succeeded.
    // In the next check both dates are equal, so nothing was bought since and the usual question
    // returns.
    expect(duplicateQuestion(member(), { latest }, consent).header).toBe('Already bought');
    expect(duplicateQuestion(member(), { latest }, { ...consent, latest }).message).toContain(again);
  });
});

// Twelve weeks from 10 March end on 2 June, and the day before is the last one. A period of 30
// counts calendar months: 360 days would end in early March 2026, before the 9th.
it.each<[object, string | undefined]>([
  [{}, '2025-06-01'],
  [{ payment_period: '30', duration_f: '12 Months' }, '2026-03-09'],
  [{ duration: 'Weekly rollover' }, undefined],
  [{ duration_f: 'For good' }, undefined],
  [{ payment_period: 'soon' }, undefined],
])('ends a membership with %j on %s', (more, day) => {
  expect(lastDayOf(member(more))).toBe(day);
});

it('requests the terms the client agreed to, with or without a payment form', () => {
  const item = withDiscount(member(upfront), 'A', { discount: 15, discount_id: '9' });
  const consent = { purchase_key: 'k', has_duplicate: 0 } as const;
  const purchase = toPurchase(item, consent);
  // 17.50 less 15% is 14.875, rounded to 14.88. This `total` stays the price per period even if
  // the membership is paid upfront, whereas the payment form below gets 178.50.
  expect(purchase).toMatchObject({
    mode: 'membership',
    item_id: '2',
    total: 14.88,
    promocode: 'A',
    discount_id: '9',
    purchase_key: 'k',

    membership_once_off_purchase: true,
    membership_start_date: '2025-03-10',
    expiry_date: '01 June, 2025',
  });
  // Set up one payment of the full price, not twelve.
  expect(toBuyItem(item, consent, true)).toEqual({
    id: '2',
    name: 'Quarter',
    total: 178.5,
    discountId: '9',
    startDate: '2025-03-10',
    purchase,
  });
  // The counts of a package are sent unchanged, including -1.
  expect(toPurchase(pack, consent)).toMatchObject({ count_sessions: -1, count_classes: 10, total: 50 });
  // Ignore a discount code that was entered but never checked.
  expect(
    toPurchase(new StorePackageModel({ ...pack, promoCode: 'B' }), consent)['promocode'],
  ).toBeUndefined();
});
