/*
 * Checks the membership form and then the sale of a membership, both starting from the same stored
 * record. The first group changes fields of the form and compares what toSave, missing and
 * upFrontPrice give. The second builds a sale with a fixed clock and a fake service whose replies
 * the tests send by hand, so they decide when and in which order the periods arrive. The sale and
 * the form share one record signal, so a field changed after the start still reaches the request.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Observable, Subject } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { setClock } from '@core/records/clock';
import { fields } from '@core/records/fields';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { ServiceMembershipModel } from '@app/catalogue/membership.model';
import { PromoCodeModel } from '@app/catalogue/promo-codes/promo-code.model';
import { MembershipService } from '../membership.service';
import { missing, toAssign, toForm, toSave } from './membership-form';
import { MembershipSale } from './membership-sale';

/**
 * Numbers are texts here, as the expected results below have them converted: "199.95" becomes
 * 199.95. There is no term_count; the 12 comes from the text in duration_f.
 */
const stored = {
  id: '5',
  name: 'Gold',
  membership_description: 'Every open class',
  payment_amount: '199.95',
  duration_f: '<b>12 Weeks</b>',
  term_period: '7',
  minimal_term: '3',
  count_sessions: '2',
  count_classes: '-1',
  count_sessions_period: '30',
  count_classes_period: '7',
  allow_purchase: 1,
  allow_once_off_purchase: 1,
  discounts_ids: '["8","9"]',
  allow_limit_discount: '3',
  payment_category_id: '7',
  service_category_id: '6',
  is_accumulate_membership: 1,
  is_accumulate_membership_has_expire: 1,
  accumulate_membership_expire_periods: '2',
};

describe('membership form', () => {
  // Each row gives the changes to the form and just the part of the request that differs from the
  // full one below. With no end, the minimum term of 3 is sent; otherwise it is null.
  it.each<[string, changes: object, expected: object]>([
    ['nothing changed', {}, {}],
    ['another term', { term_count: 6 }, { term_count: 6 }],
    ['no end', { unlimited_membership: true }, { unlimited_membership: 1, minimal_term: 3 }],
    ['no price', { payment_amount: null }, { payment_amount: 0 }],
    ['promo codes turned off', { allowDiscount: false }, { discounts_ids: null, allow_limit_discount: 0 }],
  ])('saves a membership with %s', (_, changes, expected) => {
    const record = signal(toForm(new ServiceMembershipModel(stored)));
    // The cast to 'name' is for the type checker alone; the loop also sets numbers, booleans and
    // null.
    for (const [name, value] of Object.entries(changes)) fields(record)[name as 'name'].set(value as string);
    expect(toSave(record())).toEqual({
      id: '5',
      name: 'Gold',
      payment_amount: 199.95,
      payment_period: '7',
      count_classes: -1,
      count_sessions: 2,
      count_sessions_period: '30',
      count_classes_period: '7',
      membership_description: 'Every open class',
      term_period: '7',
      term_count: 12,
      minimal_term: null,
      allow_purchase: 1,
      allow_once_off_purchase: 1,
      unlimited_membership: 0,
      term_period_unlimited: '7',
      discounts_ids: ['8', '9'],
      allow_limit_discount: 3,
      payment_category_id: '7',
      service_category_id: '6',
      is_accumulate_membership: 1,
      is_accumulate_membership_has_expire: 1,
      accumulate_membership_expire_periods: 2,
      ...expected,
    });
  });

  // An id that is a real category is taken over, while "otherId" leaves the category empty.
  it('starts a new membership with weekly periods, in the open category', () => {
    const weekly = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
    expect(toForm(undefined, '6')).toMatchObject({ ...weekly, service_category_id: '6' });
    expect(toForm(undefined, 'otherId')).toMatchObject({ service_category_id: '', payment_category_id: '' });
  });

  // A name of spaces counts as empty, but a term of 0 counts as filled in. A minimum term of -1 is
  // an error just when the membership has no end and the caller asks for that check.
  it.each<[changes: object, hasMinimalTerm: boolean, invalid: readonly string[]]>([
    [{ name: ' ', term_count: null }, false, ['name', 'term_count']],
    [{ term_count: 0 }, false, []],
    [{ term_count: null, unlimited_membership: true }, false, []],
    [{ minimal_term: -1, unlimited_membership: true }, true, ['minimal_term']],
    [{ minimal_term: -1, unlimited_membership: true }, false, []],
    [{ minimal_term: -1 }, true, []],
  ])('with %j (minimum term: %s) has errors in %j', (changes, hasMinimalTerm, invalid) => {
    const membership = {
      ...toForm(new ServiceMembershipModel(stored)),
      ...changes,
    } as ServiceMembershipModel;
    // The result has an entry for every checked field, so the ones without an error are filtered
    // out. The names keep the order in which missing lists them, and the expected arrays must
    // follow it.
    const errors = Object.entries(missing(membership, hasMinimalTerm));
    expect(errors.filter(([, isInvalid]) => isInvalid).map(([name]) => name)).toEqual(invalid);
  });

  // 12 payments of 199.95 make 2399.4. The price is 0 without an end, without a number in the
  // duration text, or with nothing to pay.
  it.each([
    [{}, 2399.4],
    [{ unlimited_membership: 1 }, 0],
    [{ duration_f: 'Weekly' }, 0],
    [{ payment_amount: '0.00' }, 0],
  ])('with %j has the upfront price %s', (changes, price) => {
    expect(new ServiceMembershipModel({ ...stored, ...changes }).upFrontPrice).toBeCloseTo(price, 6);
  });
});

describe('selling a membership', () => {
  const codes = [
    new PromoCodeModel({ id: '8', promocode: 'SPRING', discount: 15 }),
    new PromoCodeModel({ id: '9', promocode: 'FREE', discount: 100 }),
  ];
  const code = 'generate_recurring_periods';
  // One entry per request, oldest first, so that a test can answer an earlier request after a
  // later one.
  let replies: Subject<Reply>[];

  beforeEach(() => {
    // Fixes today as 10 March 2026, which the start date checks below depend on.
    setClock('2026-03-10 09:00');
    replies = [];
    const getRecurringPeriodsGenerate = (): Observable<Reply> => {
      const reply = new Subject<Reply>();
      replies.push(reply);
      return reply;
    };
    // The modal service is an empty object, so code that called one of its methods would fail the
    // test.
    TestBed.configureTestingModule({
      providers: [
        { provide: ModalService, useValue: {} },
        { provide: MembershipService, useValue: { getRecurringPeriodsGenerate } },
      ],
    });
  });
  afterEach(() => setClock());

  // The user with the gateway is set before the sale is created. The injection context lets the
  // sale call inject() although it is made with new.
  function sell(client: object = { force_clientpay_type: 'stripe' }, payment_gateway = 'stripe') {
    TestBed.inject(StateService).globalState.user.set(new UserModel({ payment_gateway }));
    const record = signal(toForm(new ServiceMembershipModel(stored)));
    const sale = TestBed.runInInjectionContext(() => new MembershipSale(record, signal(codes)));
    sale.start(new ClientModel({ id: '2', ...client }));
    // Returns what showPeriods gives inside an object. Returned directly, a promise would be
    // awaited too, and the reply it waits for is sent later by the test.
    const show = async (startDate: string) => {
      sale.startDate.set(startDate);
      const shown = sale.showPeriods();
      return { shown, reply: replies.at(-1) };
    };
    // A function, so that each call converts the form and the sale as they are then.
    return { sale, service: fields(record), show, sent: () => toAssign(record(), sale.agreed('2')) };
  }

  // The days are the borders between periods: four days make periods "1" to "3", each starting on
  // the day the one before ends.
  const answer = async (reply: Subject<Reply> | undefined, ...days: readonly string[]) => {
    const periods = days.slice(1).map((to, index) => [index + 1, { from: days[index], to }]);
    reply?.next({ message: code, result: { [code]: Object.fromEntries(periods) } } as Reply);
    reply?.complete();
    // A timeout runs after the promise callbacks that are already waiting, so the sale has handled
    // the reply when this returns.
    await new Promise((done) => setTimeout(done));
  };

  // Period 3 is toggled twice and so isn't skipped. The cost is 199.95 less 15%, 169.9575, rounded
  // to 169.96, while "owing" stays at the price before the discount.
  it("sends the client's own terms and the skipped periods", async () => {
    const { sale, service, show, sent } = sell();
    const { reply } = await show('2026-03-16');
    await answer(reply, '2026-03-16', '2026-03-23', '2026-03-30', '2026-04-06');
    sale.toggle('2');
    sale.toggle('3');
    sale.toggle('3');
    sale.discountId.set('8');
    service.name.set('Gold with Maya');
    expect(sale.cost()).toBe(169.96);
    const terms = {
      membership_name: 'Gold with Maya',
      membership_description: 'Every open class',
      term_count: 12,
      term_period: '7',
      owing: 199.95,
      count_sessions: 2,
      count_sessions_period: '30',
      count_classes: -1,
      count_classes_period: '7',
      excluded_timeframes: ['2'],
      discount_id: '8',
    };
    expect(sent()).toEqual({
      client_id: '2',
      membership_id: '5',
      start_date: '2026-03-16',
      connect_rec_payment: undefined,
      payment_category_id: '7',
      custom_fields: terms,
    });
    service.unlimited_membership.set(true);
    expect(sent()['custom_fields']).toEqual({ ...terms, unlimited_membership: 1, minimal_term: 3 });
  });

  // The reply for 15 July arrives before the one for 1 July, which must not replace it. Period 1,
  // skipped for the first start date, is no longer skipped as soon as the date changes.
  it('only shows the periods of the latest start date, with none skipped', async () => {
    const { sale, show, sent } = sell();
    const first = await show('2026-03-16');
    await answer(first.reply, '2026-03-16', '2026-03-23');
    sale.toggle('1');
    const [late, last] = [await show('2026-07-01'), await show('2026-07-15')];
    expect([sale.isLoading(), sent()['custom_fields']]).toMatchObject([true, { excluded_timeframes: [] }]);
    await answer(last.reply, '2026-07-15', '2026-07-22');
    await answer(late.reply, '2026-07-01', '2026-07-08');
    expect(sale.periods()?.rows()).toEqual([{ id: '1', from: '2026-07-15', to: '2026-07-22' }]);
    expect(sent()).toMatchObject({ start_date: '2026-07-15', custom_fields: { excluded_timeframes: [] } });
  });

  // Yesterday is a valid start without automatic payments, and today is the earliest one with
  // them.
  it.each([
    ['', false, 'Membership start date is required'],
    ['2026-03-09', false, ''],
    ['2026-03-09', true, 'Membership start date must not be earlier than today'],
    ['2026-03-10', true, ''],
  ])('with the start date "%s" (automatic payments: %s) shows "%s"', (day, isLinked, error) => {
    const { sale } = sell();
    sale.startDate.set(day);
    sale.isLinked.set(isLinked);
    expect(sale.startDateError()).toBe(error);
  });

  // The last two rows show that a client type equal to the gateway isn't enough.
  it.each([
    ['stripe', { force_clientpay_type: 'stripe' }, true],
    ['stripe', {}, false],
    ['paysmart', { force_clientpay_type: 'paysmart' }, false],
    ['debitsuccess', { force_clientpay_type: 'debitsuccess' }, false],
  ])('with %s and the client %j can have automatic payments: %s', (gateway, client, canLink) => {
    expect(sell(client, gateway).sale.canLink()).toBe(canLink);
  });

  // Each pair makes the cost 0, by a 100% code or by the price, and then undoes it. The switch
  // comes back but stays off, so automatic payments have to be chosen again.
  it('turns automatic payments off when there is nothing to pay', () => {
    const { sale, service, sent } = sell();
    for (const [free, paid] of [
      [() => sale.discountId.set('9'), () => sale.discountId.set('')],
      [() => service.payment_amount.set(0), () => service.payment_amount.set(10)],
    ]) {
      sale.isLinked.set(true);
      expect(sent()['connect_rec_payment']).toBe(true);
      free?.();
      expect([sale.canLink(), sent()['connect_rec_payment']]).toEqual([false, undefined]);
      paid?.();
      expect([sale.canLink(), sent()['connect_rec_payment']]).toEqual([true, undefined]);
    }
  });
});
