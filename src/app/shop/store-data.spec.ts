/*
 * Checks how the store's reply becomes settings and items, which items a booking is offered, and
 * how items read their fields and discounts. The first group fixes the clock, since start dates
 * depend on today, and passes replies through `readStore` and `itemsForBooking`. The second builds
 * items directly and needs no clock.
 */
import { setClock } from '@core/records/clock';
import type { StoreVisit } from '@app/bookings/bookings.state';
import { itemsForBooking, readStore } from './store-data';
import { StoreMembershipModel, StorePackageModel, StoreProductModel, withDiscount } from './store-item.model';

describe("the store's data", () => {
  // Half an hour before midnight, so a mix-up of "today" and "tomorrow" shows up: today is 10
  // March and tomorrow 11 March.
  beforeEach(() => setClock('2026-03-10 23:30'));
  afterEach(() => setClock());

  const restricts = { store_items: ['product', 'package', 'membership'] };
  // Written out of order on purpose. JavaScript lists integer keys in ascending order, so the
  // result is memberships, products, packages.
  const order = { 2: 'products', 1: 'memberships', 3: 'packages' };

  // Without `restricts` there is no list of allowed types, so nothing is sold. Items in the reply
  // don't change that, as the second case shows.
  it.each<[string, reply: object, types: string]>([
    ['no settings', {}, ''],
    ['no types allowed, but items sent', { restricts: { store_items: [] }, products: [{ id: '1' }] }, ''],
    ['the default order', { restricts }, 'package product membership'],
    ["the business's order", { restricts, store_items_types_order: order }, 'membership product package'],
    ['no memberships', { restricts: { ...restricts, store_no_memberships_allowed: 1 } }, 'package product'],
  ])('with %s, the store sells: %s', (_, reply, types) => {
    expect(readStore(reply).setting.types?.join(' ')).toBe(types);
  });

  // "soon" isn't a date, so it counts as no rule: memberships start on 11 March, or on 10 March
  // for a booking. A real date applies to both.
  it.each([
    ['', '2026-03-11', '2026-03-10'],
    ['2026-05-01', '2026-05-01', '2026-05-01'],
    ['soon', '2026-03-11', '2026-03-10'],
  ])('with the start rule "%s", memberships start on %s, or for a booking on %s', (rule, ...startDates) => {
    const reply = { membership_enforce_start_date: rule, memberships: [{ id: '1' }] };
    const begin = (visit: StoreVisit | null) => readStore(reply, visit).items[0];
    // This booking has no date, so no start can be moved to its day.
    const visits = [null, { bookingType: 'class_booking' } as const];
    expect(visits.map(begin)).toMatchObject(startDates.map((startDate) => ({ startDate })));
  });

  // In London this day has 25 hours. Adding 24 hours to 00:30 would give 23:30 on the same 25
  // October, so the test fails unless whole calendar days are added.
  it('memberships start tomorrow on the night the clocks go back, too', () => {
    vi.stubEnv('TZ', 'Europe/London');
    setClock('2026-10-25 00:30');
    expect(readStore({ memberships: [{ id: '1' }] }).items).toMatchObject([{ startDate: '2026-10-26' }]);
    vi.unstubAllEnvs();
  });

  // Four weeks from 10 March last until 6 April. A class on 6 April keeps that start, but one on 7
  // April moves it to that day. An enforced start on 12 March lasts until 8 April and can't be
  // moved, so for 9 April the membership isn't offered and the result is empty.
  it.each([
    ['', '2026-04-06 06:00:00', '2026-03-10'],
    ['', '2026-04-07 06:00:00', '2026-04-07'],
    ['2026-03-12', '2026-04-08 06:00:00', '2026-03-12'],
    ['2026-03-12', '2026-04-09 06:00:00', ''],
  ])('with the start rule "%s", 4 weeks bought for a class on %s start on "%s"', (rule, date, startDate) => {
    const membership = { id: '1', count_classes: 5, payment_period: '7', duration_f: '4 Weeks' };
    const visit = { bookingType: 'class_booking', date } as const;
    const reply = { membership_enforce_start_date: rule, memberships: [membership] };
    const offered = itemsForBooking(visit, readStore(reply, visit).items);
    const starts = offered.map((item) => item instanceof StoreMembershipModel && item.startDate);
    expect(starts.join()).toBe(startDate);
  });

  // Item 3 has -1 classes, which counts as having class credits. Item 5 has no credits of either
  // kind and so isn't ruled out for either type of booking.
  it('offers a booking only the items that can pay for it', () => {
    const items = [
      new StoreProductModel({ id: '1' }),
      new StorePackageModel({ id: '2', count_classes: 8, count_sessions: 1 }),
      new StorePackageModel({ id: '3', count_classes: -1 }),
      new StorePackageModel({ id: '4', count_sessions: 5 }),
      new StoreMembershipModel({ id: '5' }),
    ];
    const offered = (limits: object) =>
      itemsForBooking({ bookingType: 'class_booking', ...limits }, items).map(({ id }) => id);
    expect(offered({})).toEqual(['2', '3', '5']);
    expect(offered({ bookingType: 'session_booking' })).toEqual(['2', '4', '5']);
    // The allowed id is a number and the item's id a string, so they must be compared as text.
    expect(offered({ isOnlyPackageMembershipBooking: true, allowPackageIds: [3] })).toEqual(['3']);
    // A restricted booking without a list of allowed ids accepts nothing, rather than everything.
    expect(offered({ isOnlyPackageMembershipBooking: true })).toEqual([]);
  });

  // The package expiring on 17 March is still offered on the 16th but not on the 17th. The
  // membership is offered from its start day, 1 April. Without a date, validity isn't checked.
  it('offers a booking only the items that are valid on its day', () => {
    const credits = { count_classes: 8, count_sessions: 1 };
    const items = [
      new StorePackageModel({ id: 'ending', ...credits, expiry_date: '17 March, 2026' }),
      new StorePackageModel({ id: 'endless', ...credits }),
      new StoreMembershipModel({ id: 'later', ...credits, startDate: '2026-04-01' }),
    ];
    const offered = (date?: string) =>
      itemsForBooking({ bookingType: 'session_booking', date }, items)
        .map(({ id }) => id)
        .join(' ');
    expect(offered()).toBe('ending endless later');
    expect(offered('2026-03-16')).toBe('ending endless');
    expect(offered('2026-03-17 06:00:00')).toBe('endless');
    expect(offered('2026-04-01 06:00:00')).toBe('endless later');
  });
});

describe('a store item', () => {
  // Tags are removed from the name, but "<16 or >60" must survive although it has both angle
  // brackets. A missing count of sessions reads as "0", and so does a zero with a period.
  it('reads names, prices, credits and terms', () => {
    const pack = new StorePackageModel({
      name: 'Ten <b>big</b> ones (<16 or >60)',
      price: '$1,250.50',
      count_classes: -1,
    });
    expect(pack).toMatchObject({ name: 'Ten big ones (<16 or >60)', price: 1250.5, total: 1250.5 });
    expect([pack.classTitle, pack.sessionTitle]).toEqual(['unlimited', '0']);
    const monthly = { count_classes: 8, count_classes_period: '30', count_sessions: 0 };
    const member = new StoreMembershipModel({ ...monthly, count_sessions_period: '7' });
    expect([member.classTitle, member.sessionTitle]).toEqual(['8 per month', '0']);
    const terms = (duration_f: string) => {
      const { term_count, unlimited_membership } = new StoreMembershipModel({
        duration_f,
        duration: duration_f,
      });
      return { term_count, unlimited_membership };
    };
    // The number of terms is read from text that may hold tags. Text without a number gives no
    // count and makes the membership unlimited.
    expect(terms('<b>12</b> Weeks')).toEqual({ term_count: 12, unlimited_membership: false });
    expect(terms('Weekly rollover')).toEqual({ term_count: undefined, unlimited_membership: true });
  });

  // The two parts must add up to the price after rounding. For 16.15 at 10 %, the exact parts are
  // 14.535 and 1.615; rounding both up would give 14.54 and 1.62, a cent too much, so 1.61 is
  // expected.
  it.each([
    [50, 15, 42.5, 7.5],
    [16.15, 10, 14.54, 1.61],
    [19.99, 15, 16.99, 3],
    [19.99, 100, 0, 19.99],
  ])('costs %s minus %s %%: %s', (price, discount, total, discountPrice) => {
    const item = new StoreMembershipModel({ id: '1', price, membership_full_cost: price });
    const once = withDiscount(item, 'SPRING', { discount, discount_id: '7', success: 'Spring' });
    // Applying a discount again must start from the full price: 50 at 15 % stays 42.5 and doesn't
    // drop to 36.13.
    const twice = withDiscount(once, 'SPRING', { discount, discount_id: '7', success: 'Spring' });
    expect(twice).toMatchObject({
      total,
      discountPrice,
      discountId: '7',
      promoCode: 'SPRING',
      totalFullCost: total,
      discountFullCost: discountPrice,
      isFullDiscount: discount === 100,
    });
    // The discount returns a new item, so the one passed in keeps its full total.
    expect(item.total).toBe(price);
  });
});
