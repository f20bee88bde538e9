/*
 * Checks the request that `toSave` builds and the errors that `findErrors` picks. The cases start
 * from `details`, a complete form, and replace only the parts they are about, so an unexpected
 * error points to those parts. Extra fields take the same route as in the real form, through
 * `paysmartForm` and `toInputFields`. The clock is fixed because the cases on start dates,
 * birthdays and card expiry depend on today's date.
 */
import { setClock } from '@core/records/clock';
import { paysmartForm } from '../client-gateway-settings';
import { toInputFields } from '../entry/extra-fields';
import { newPayMethod } from '../entry/pay-method';
import { type PaysmartDetails, findErrors, toSave, toTerm } from './paysmart-details';

// Today is 23 December, half an hour before midnight. If the comparison slipped into the next day,
// the birthday 2026-12-24 would no longer count as in the future and its case would fail.
beforeEach(() => setClock('2026-12-23 23:30'));
afterEach(() => setClock());

/**
 * Month and year are text here, as typed. The request must contain them as the numbers 3 and 2030.
 */
const card = { name: 'Ann Lee', number: '4242424242424242', expiryMonth: '03', expiryYear: '2030' };
/**
 * `values` comes last, so a case can add fields or override the four address defaults.
 */
const extraOf = (values: object) =>
  toInputFields(
    paysmartForm({
      clientpay_form_data: {
        clientpay_extra_fields: { Suburb: 'A', State: 'B', PostCode: 'C', Address: 'D', ...values },
      },
    }).extraFields,
    '0000 000 000',
  );
/**
 * The birthday is stored in the two parts that the request also uses, so it must go out again as
 * '12 Mar' and '1990'.
 */
const stored = { Mobile: '0491 570 006', Birthday: '12 Mar', birthday_year: '1990' };
/**
 * It has both a count of 3 and the unlimited flag, to show that the flag wins: the request must
 * contain -1.
 */
const gold = {
  id: '7',
  name: 'Gold',
  startDate: '2027-01-04',
  unlimited_membership: true,
  term_count: 3,
  payment_period: '30',
  total: 49.5,
  discountId: '2',
};

/**
 * Changes replace whole properties and are not merged into them, so a case that gives `term` must
 * give all of it.
 */
const details = (changes: Partial<PaysmartDetails> = {}): PaysmartDetails => ({
  clientId: '9',
  paymentName: 'Training',
  term: { ...toTerm(), startDate: '2026-12-23', termCount: 12, amount: 65 },
  method: { ...newPayMethod('bsb'), card },
  extraFields: extraOf(stored),
  isAdd: true,
  ...changes,
});

describe('the request to Paysmart', () => {
  // No item is bought, so name, count and amount come from the form, and `isAdd: false` becomes
  // update mode 1. The mobile number must lose the spaces it was stored with.
  it('contains the terms entered by the business', () =>
    expect(toSave(details({ isAdd: false }))).toEqual({
      client_id: '9',
      recpayment: {
        payment_name: 'Training',
        payment_start_date: '2026-12-23',
        payment_term_count: 12,
        payment_term_period: '7',
        term_period_unlimited: '7',
        payment_amount: 65,
        unlimited_payment: false,
      },
      update_mode: 1,
      start_date: '2026-12-23',
      discount_id: '',
      extra: {
        Suburb: 'A',
        State: 'B',
        PostCode: 'C',
        Address: 'D',
        Mobile: '0491570006',
        Birthday: '12 Mar',
        birthday_year: '1990',
      },
      paydetails: { name: 'Ann Lee', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2030 },
      authorisation: { 'authorisation-first': 1, accept_onditions: 1 },
    }));

  // The form says 'Training', 12 payments and 65, and the item has other values for each, so a
  // term taken from the wrong source would fail the test.
  it('contains the terms of the store for a purchase, not those of the form', () => {
    const recpayment = {
      payment_name: 'Gold',
      payment_start_date: '2027-01-04',
      payment_term_count: -1,
      payment_term_period: '30',
      term_period_unlimited: '30',
      payment_amount: 49.5,
      unlimited_payment: true,
    };
    const common = { update_mode: 0, discount_id: '2', store_membership_id: '7' };
    expect(toSave(details({ buyItem: gold }))).toMatchObject({
      ...common,
      recpayment,
      start_date: '2027-01-04',
    });
    // The buyer can only choose a start date that the store leaves open.
    expect(toSave(details({ buyItem: { ...gold, startDate: '' } }))).toMatchObject({
      ...common,
      recpayment: { ...recpayment, payment_start_date: '2026-12-23' },
      start_date: '2026-12-23',
    });
  });
});

/**
 * Valid fields may be present with a falsy value. Dropping these lets a case list only the errors
 * it expects, and {} for a complete form.
 */
const errorsOf = (given: Partial<PaysmartDetails>, isAccepted = true) =>
  Object.fromEntries(Object.entries(findErrors(details(given), isAccepted)).filter(([, error]) => error));

describe('Paysmart details', () => {
  // November 2026 is the month before the fixed clock, so the card has just expired.
  const expired = { ...newPayMethod('bsb'), card: { ...card, expiryMonth: '11', expiryYear: '2026' } };
  // Yesterday by the fixed clock. Being unlimited, it needs no count, so the start date is its
  // only error.
  const past = { ...toTerm(), startDate: '2026-12-22', unlimited: true, amount: 1 };
  const invalid = 'Mobile phone is invalid';

  // Some cases contain errors of two stages and expect only those of the earlier one, which pins
  // down the order of the arguments in `findErrors`.
  it.each<[title: string, given: Partial<PaysmartDetails>, errors: object]>([
    ['are complete', {}, {}],
    [
      'need the terms of recurring payments',
      { paymentName: ' ', term: toTerm() },
      { paymentName: true, startDate: true, termCount: true, amount: true },
    ],
    [
      'need only a start date for a purchase',
      { paymentName: '', term: toTerm({ ...gold, startDate: undefined }), buyItem: gold },
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'need a valid birthday',
      { extraFields: extraOf({ ...stored, birthday_year: 'x' }) },
      { Birthday: true },
    ],
    [
      'reject a mobile number with nine digits',
      { extraFields: extraOf({ ...stored, Mobile: '049157000' }) },
      { Mobile: invalid },
    ],
    [
      'show errors in mobile number and birthday before those in the start date',
      { extraFields: extraOf({ Mobile: '1491570006', Birthday: '2026-12-24' }), term: past },
      { Mobile: invalid, Birthday: 'Birthday must not be in the future' },
    ],
    ['accept today as a birthday', { extraFields: extraOf({ ...stored, Birthday: '2026-12-23' }) }, {}],
    [
      'show errors in the start date before those in the card',
      { term: past, method: expired },
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'reject an expired card',
      { method: expired },
      { expiryMonth: 'Your credit card is expired', expiryYear: 'Your credit card is expired' },
    ],
  ])('%s', (_, given, errors) => expect(errorsOf(given)).toEqual(errors));

  it("need the client's consent", () => expect(errorsOf({}, false)).toEqual({ term: true }));
});
