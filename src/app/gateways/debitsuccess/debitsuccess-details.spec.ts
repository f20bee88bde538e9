import { setClock } from '@core/records/clock';
import { newRecurringTerm } from '@core/ui/recurring-term/recurring-term';
import { newPayMethod } from '../entry/pay-method';
import { type DebitsuccessDetails, buysItem, findErrors, toSave } from './debitsuccess-details';

beforeEach(() => setClock('2026-12-23 23:30'));
afterEach(() => setClock());

const card = { name: 'Ann Lee', number: '4242424242424242', expiryMonth: '03', expiryYear: '2030' };
const account = {
  bsb1: '12',
  bsb2: '3456',
  accountNo: '99',
  accountNo1: '7654321',
  accountNo2: '00',
  accountName: 'Ann',
};
const zip = { key: 'zip', label: 'Postcode', value: '6160', isMobile: false, isDefault: true };
const weekly = { ...newRecurringTerm('7'), startDate: '2026-12-23', termCount: 12, amount: 65 };

const details = (changes: Partial<DebitsuccessDetails> = {}): DebitsuccessDetails => ({
  clientId: '9',
  method: { ...newPayMethod('bsb'), card, account },
  extraFields: [zip],
  recurring: null,
  ...changes,
});
const bank = (layout: 'bsb' | 'newZealand' | 'usa') => ({
  method: { ...newPayMethod(layout, 'directdebit'), card, account },
});
const byCard = {
  client_id: '9',
  mode: 'creditcard',
  zip: '6160',
  name: 'Ann Lee',
  ccnumber: '4242424242424242',
  exp_month: 3,
  exp_year: 2030,
};
const byBank = {
  client_id: '9',
  mode: 'directdebit',
  zip: '6160',
  bsb1: '12',
  bsb2: '3456',
  account_name: 'Ann',
};

describe('the request to Debitsuccess', () => {
  it.each<[what: string, given: Partial<DebitsuccessDetails>, sent: object]>([
    ['a card', {}, byCard],
    ['a bank account', bank('bsb'), { ...byBank, account_no: '99' }],
    ['a bank account in New Zealand', bank('newZealand'), { ...byBank, account_no: '765432100' }],
    [
      'a membership’s payments',
      { membershipId: '5' },
      { ...byCard, membership_client_id: '5', assign_client_membership_id: '5' },
    ],
    [
      'a store item',
      { buyItem: { id: '7', name: 'Gold', startDate: '2027-01-04' } },
      { ...byCard, store_membership_id: '7', store_membership_start_date: '2027-01-04' },
    ],
    ['only the card for an item without a start date', { buyItem: { id: '7', name: 'Mat' } }, byCard],
    [
      'payments until cancelled',
      { recurring: { ...weekly, unlimited: true, termCount: null } },
      {
        ...byCard,
        payment_start_date: '2026-12-23',
        payment_term_count: 0,
        unlimited_payment: true,
        payment_term_period: '7',
        term_period_unlimited: '7',
        payment_amount: 65,
      },
    ],
  ])('contains %s', (_, given, sent) => {
    expect(toSave(details(given))).toEqual(sent);
    // An item that the service buys with this request must not be bought again.
    expect(buysItem(details(given))).toBe('store_membership_id' in sent);
  });
});

/** Returns a function, as the clock is only fixed during a test. */
const errorsOf =
  (given: Partial<DebitsuccessDetails>, isAccepted = true) =>
  () =>
    Object.fromEntries(Object.entries(findErrors(details(given), isAccepted)).filter(([, fault]) => fault));

describe('Debitsuccess details', () => {
  const expired = { ...newPayMethod('bsb'), card: { ...card, expiryMonth: '11', expiryYear: '2026' } };

  it.each<[title: string, find: () => object, errors: object]>([
    ['are complete', errorsOf({ recurring: weekly }), {}],
    [
      "need the client's consent and address",
      errorsOf({ extraFields: [{ ...zip, value: '' }] }, false),
      { term: true, zip: true },
    ],
    [
      'need the terms of recurring payments',
      errorsOf({ recurring: newRecurringTerm('7') }),
      { startDate: true, termCount: true, amount: true },
    ],
    ['accept 0 payments', errorsOf({ recurring: { ...weekly, termCount: 0 } }), {}],
    [
      "can't start in the past",
      errorsOf({ recurring: { ...weekly, startDate: '2026-12-22' }, method: expired }),
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'reject an expired card',
      errorsOf({ method: expired }),
      { expiryMonth: 'Your credit card is expired', expiryYear: 'Your credit card is expired' },
    ],
    [
      "ignore a card that isn't selected",
      errorsOf({ method: { ...expired, type: 'directdebit' } }),
      {
        bsb1: true,
        bsb2: true,
        accountNo: true,
        accountName: true,
      },
    ],
  ])('%s', (_, find, errors) => expect(find()).toEqual(errors));
});
