/*
 * Tests the package form and the sale of a package together with the signals that connect them.
 * The first group converts a stored record to the form and back to a save request. The second
 * starts a real `PackageSale` on a fixed date, changes its signals as a user would, and checks
 * both the derived values and the request built from `agreed`.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { setClock } from '@core/records/clock';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { ServicePackageModel } from '@app/catalogue/package.model';
import { PromoCodeModel } from '@app/catalogue/promo-codes/promo-code.model';
import { hasNoCredits } from '../service-editor-page';
import { toAssign, toForm, toSave } from './package-form';
import { PackageSale } from './package-sale';

/**
 * Numbers are text here and the promo code ids are a JSON string. The expected request below has
 * real numbers and an array, so the test covers this conversion too.
 */
const stored = {
  id: '5',
  name: 'Ten sessions',
  package_description: 'An hour each',
  total_cost: '199.95',
  count_sessions: '10',
  count_classes: '-1',
  package_term_period: '7',
  package_term_count: '2',
  allow_purchase: 1,
  discounts_ids: '["8","9"]',
  allow_limit_discount: '3',
  payment_category_id: '7',
  service_category_id: '6',
};

describe('package form', () => {
  // `expected` holds only what differs from the unchanged request, and is spread over it last.
  it.each<[string, changes: object, expected: object]>([
    ['nothing changed', {}, {}],
    [
      'no price and no credits',
      { total_cost: null, count_sessions: null },
      { total_cost: 0, count_sessions: null },
    ],
    ['no limit for its promo codes', { allowLimitDisccountPerClient: false }, { allow_limit_discount: 0 }],
    ['promo codes turned off', { allowDiscount: false }, { discounts_ids: null, allow_limit_discount: 0 }],
  ])('saves a package with %s', (_, changes, expected) => {
    const record = signal(toForm(new ServicePackageModel(stored)));
    // The cast to 'name' gives the setters one common type for the compiler. The values can also
    // be null or booleans.
    for (const [name, value] of Object.entries(changes)) fields(record)[name as 'name'].set(value as string);
    expect(toSave(record())).toEqual({
      id: '5',
      name: 'Ten sessions',
      package_description: 'An hour each',
      total_cost: 199.95,
      count_sessions: 10,
      count_classes: -1,
      package_term_period: '7',
      package_term_count: 2,
      allow_purchase: 1,
      discounts_ids: ['8', '9'],
      allow_limit_discount: 3,
      payment_category_id: '7',
      service_category_id: '6',
      ...expected,
    });
  });

  // The category 'otherId' is saved as "", and a package without a period gets '7'. A single
  // credit count of -1 is enough for `hasNoCredits` to be false.
  it('starts a new package in the open category, and notices missing credits', () => {
    expect(toSave(toForm(undefined, '6'))).toMatchObject({ id: undefined, service_category_id: '6' });
    expect(toSave(toForm(undefined, 'otherId'))).toMatchObject({
      service_category_id: '',
      package_term_period: '7',
    });
    expect(hasNoCredits(toForm())).toBe(true);
    expect(hasNoCredits(new ServicePackageModel({ count_classes: -1 }))).toBe(false);
  });
});

describe('selling a package', () => {
  beforeEach(() => {
    // A fixed day makes the expiry dates predictable. Half an hour before midnight, a mistaken
    // shift to another time zone could easily land on the next day.
    setClock('2026-01-05 23:30');
    TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  });
  afterEach(() => setClock());

  const codes = [
    new PromoCodeModel({ id: '8', promocode: 'SPRING', discount: 15 }),
    new PromoCodeModel({ id: '9', promocode: 'FREE', discount: 100 }),
  ];

  // Classes are set to 0 so that the sessions alone decide whether credits can run out. `sent` is
  // a function because it must build the request from the signals as they are after each change.
  function sell(changes: object = {}, client: object = { force_clientpay_type: 'stripe' }) {
    const record = signal(toForm(new ServicePackageModel({ ...stored, count_classes: 0, ...changes })));
    const sale = TestBed.runInInjectionContext(() => new PackageSale(record, signal(codes)));
    sale.start(new ClientModel({ id: '2', ...client }));
    const sent = () => toAssign(record(), sale.agreed('2'));
    return { sale, terms: sale.terms, service: fields(record), sent };
  }

  // The code takes 15% off: 199.95 × 0.85 = 169.9575, rounded to 169.96. The request still has the
  // full price in `owing`, and names the code separately. Two weeks from 5 January give 19
  // January, sent as midnight UTC in seconds.
  it("sends the client's own terms and the promo code", () => {
    const { sale, service, sent } = sell();
    service.name.set('Ten with Maya');
    sale.discountId.set('8');
    expect(sale.cost()).toBe(169.96);
    expect(sent()).toEqual({
      client_id: '2',
      package_id: '5',
      expiry_date_ts: Date.UTC(2026, 0, 19) / 1000,
      renew: false,
      custom_fields: {
        package_name: 'Ten with Maya',
        package_description: 'An hour each',
        count_sessions: 10,
        count_classes: 0,
        owing: 199.95,
        discount_id: '8',
      },
    });
  });

  // Six calendar months lead to 5 July. Counting 6 × 30 days would give 4 July.
  it('sets the expiry date by calendar months, as in the store', () => {
    const { terms } = sell({ package_term_period: '30', package_term_count: 6 });
    expect(terms.expiryDate()).toBe('2026-07-05');
  });

  // The expiry date is the first day after the package, so today would leave no day to use it. A
  // missing date is refused as well while the package is set to expire.
  it.each([
    ['2026-01-05', true],
    ['2026-01-06', false],
    [null, true],
  ])('rejects the expiry date %s: %s', (day, isRefused) => {
    const { sale, terms } = sell();
    terms.expiryDate.set(day);
    expect(Boolean(sale.missing().expiry_date_ts)).toBe(isRefused);
  });

  // Expiry and renewal exclude each other, so expiry is turned off first. A renewal that is
  // already on goes off when the sessions become -1, and stays off when they return to 0.
  it('only offers a renewal if the credits can run out', () => {
    const { terms, service } = sell();
    expect(terms.cannotRenew()).toBe(true);
    terms.expires.set(false);
    terms.renews.set(true);
    expect([terms.cannotRenew(), terms.renews()]).toEqual([false, true]);
    service.count_sessions.set(-1);
    expect(terms.renews()).toBe(false);
    service.count_sessions.set(0);
    expect([terms.cannotRenew(), terms.renews()]).toEqual([false, false]);
  });

  // A term count of 0 gives no expiry date, which leaves renewal possible. The chosen way of
  // paying is sent only once renewal is on.
  it('can pay for renewals at once or in parts', () => {
    const { sale, terms, sent } = sell({ package_term_count: 0 });
    sale.renewalPayment.set('full');
    expect(sent()).not.toHaveProperty('collect_pay_for_auto_renew');
    terms.renews.set(true);
    expect(sent()).toMatchObject({ renew: true, collect_pay_for_auto_renew: 1 });

    sale.renewalPayment.set('split');
    // Splitting needs a number of payments. Until there is one, the amount is null and the field
    // is reported as missing.
    expect([sale.payment(), sale.missing().paymentCount]).toEqual([null, true]);
    sale.paymentCount.set(4);
    sale.period.set('14');
    // 199.95 / 4 = 49.9875, which is rounded to 49.99.
    expect([sale.payment(), sale.missing().paymentCount]).toEqual([49.99, false]);
    expect(sent()).toMatchObject({
      reccuring_payment_for_package_count: 4,
      reccuring_payment_for_package_period: 'Fortnightly',
    });
    expect(sent()).not.toHaveProperty('collect_pay_for_auto_renew');

    // The code for 100% brings the cost to 0, which resets the choice of payment for renewals.
    sale.discountId.set('9');
    expect([sale.renewalPayment(), sale.canPay()]).toEqual([null, false]);
  });

  // Each row breaks one condition of `hasRenewalPayment`: the first has a payment method but the
  // gateway excludes it, the second has no payment method.
  it.each([
    ['paysmart', {}],
    ['stripe', { force_clientpay_type: null }],
  ])('has no payment for renewals with %s and the client %j', (payment_gateway, client) => {
    const { sale, terms } = sell({ package_term_count: 0 }, { force_clientpay_type: 'x', ...client });
    const { user } = TestBed.inject(StateService).globalState;
    // The copy keeps the prototype, and with it the methods and getters of the user. Changing the
    // user in place would return the same reference, and the signal wouldn't notify its readers.
    user.update((current) =>
      Object.assign(Object.create(Object.getPrototypeOf(current)), current, { payment_gateway }),
    );
    terms.renews.set(true);
    expect(sale.hasRenewalPayment()).toBe(false);
  });
});
