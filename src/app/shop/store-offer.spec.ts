import { StoreMembershipModel, StorePackageModel, withDiscount } from './store-item.model';
import { isAsSeen, withChoices } from './store-offer';

const sold = { id: '1', price: 50, terms_key: 'a', expiry_date: '1 May, 2026' };
const pack = new StorePackageModel(sold);
const off = (item: StorePackageModel, discount: number) => withDiscount(item, 'A', { discount });

it.each<[string, StorePackageModel, seen: StorePackageModel, isSame: boolean]>([
  ['nothing has changed', pack, pack, true],
  ['the price has', new StorePackageModel({ ...sold, price: 40 }), pack, false],
  ['the terms have', new StorePackageModel({ ...sold, terms_key: 'b' }), pack, false],
  ['it ends another day', new StorePackageModel({ ...sold, expiry_date: '2 May, 2026' }), pack, false],
  ['only the name has', new StorePackageModel({ ...sold, name: 'Ten' }), pack, true],
  ['the code that was typed is right', off(pack, 15), pack, true],
  ['the code takes off what it did', off(pack, 15), off(pack, 15), true],
  ['the code takes off less', off(pack, 10), off(pack, 15), false],
  ['the code is gone', pack, off(pack, 15), false],
])('sells without a further look when %s', (_, fresh, seen, isSame) => {
  expect(isAsSeen(fresh, seen)).toBe(isSame);
});

it('keeps what a client has chosen for a membership, as far as it is still offered', () => {
  const fresh = { id: '1', startDate: '2026-05-01', membership_full_cost: 210 };
  const known = new StoreMembershipModel({
    ...fresh,
    startDate: '2026-04-01',
    membership_once_off_purchase: 1,
  });
  const keep = (now: object, enforced = '') =>
    withChoices(new StoreMembershipModel({ ...fresh, ...now }), known, {
      membership_enforce_start_date: enforced,
    });
  expect(keep({})).toMatchObject({ startDate: '2026-04-01', membership_once_off_purchase: true });
  expect(keep({}, '2026-05-01')).toMatchObject({ startDate: '2026-05-01' });
  expect(keep({ membership_full_cost: null })).toMatchObject({ membership_once_off_purchase: false });
});

it('keeps a promo code as long as there is a field for one', () => {
  const keep = (has_discounts: 0 | 1) =>
    withChoices(new StorePackageModel({ ...sold, has_discounts }), off(pack, 15), {}).promoCode;
  expect([keep(1), keep(0)]).toEqual(['A', undefined]);
});
