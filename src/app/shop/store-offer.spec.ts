import { StoreMembershipModel, StorePackageModel, withDiscount } from './store-item.model';
import { isUnchanged, withChoices } from './store-offer';

const sold = { id: '1', price: 50, terms_key: 'a', expiry_date: '1 May, 2026' };
const pack = new StorePackageModel(sold);
const off = (item: StorePackageModel, discount: number) => withDiscount(item, 'A', { discount });

it.each<[string, StorePackageModel, seen: StorePackageModel, isSame: boolean]>([
  ['nothing changed', pack, pack, true],
  ['the price changed', new StorePackageModel({ ...sold, price: 40 }), pack, false],
  ['the terms changed', new StorePackageModel({ ...sold, terms_key: 'b' }), pack, false],
  ['the end date changed', new StorePackageModel({ ...sold, expiry_date: '2 May, 2026' }), pack, false],
  ['only the name changed', new StorePackageModel({ ...sold, name: 'Ten' }), pack, true],
  ['a valid code was entered', off(pack, 15), pack, true],
  ['the discount is the same', off(pack, 15), off(pack, 15), true],
  ['the discount is lower', off(pack, 10), off(pack, 15), false],
  ['the discount is gone', pack, off(pack, 15), false],
])('checks whether an item can be bought without showing it again if %s', (_, fresh, seen, isSame) => {
  expect(isUnchanged(fresh, seen)).toBe(isSame);
});

it("keeps a client's choices for a membership if they are still offered", () => {
  const fresh = { id: '1', startDate: '2026-05-01', membership_full_cost: 210 };
  const previous = new StoreMembershipModel({
    ...fresh,
    startDate: '2026-04-01',
    membership_once_off_purchase: 1,
  });
  const keep = (now: object, enforced = '') =>
    withChoices(new StoreMembershipModel({ ...fresh, ...now }), previous, {
      membership_enforce_start_date: enforced,
    });
  expect(keep({})).toMatchObject({ startDate: '2026-04-01', membership_once_off_purchase: true });
  expect(keep({}, '2026-05-01')).toMatchObject({ startDate: '2026-05-01' });
  expect(keep({ membership_full_cost: null })).toMatchObject({ membership_once_off_purchase: false });
});

it('keeps a discount code only if the item still accepts one', () => {
  const keep = (has_discounts: 0 | 1) =>
    withChoices(new StorePackageModel({ ...sold, has_discounts }), off(pack, 15), {}).promoCode;
  expect([keep(1), keep(0)]).toEqual(['A', undefined]);
});
