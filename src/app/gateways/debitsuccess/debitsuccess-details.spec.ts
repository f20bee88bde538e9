import { setClock } from '@core/records/clock';
import { newRecurringTerm } from '@core/ui/recurring-term/recurring-term';
import { newPayMethod } from '../entry/pay-method';
import { type DebitsuccessDetails, buysItem, faultsIn, toSave } from './debitsuccess-details';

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

describe('What DebitSuccess is asked to store', () => {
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
      'what is bought',
      { buyItem: { id: '7', name: 'Gold', startDate: '2027-01-04' } },
      { ...byCard, store_membership_id: '7', store_membership_start_date: '2027-01-04' },
    ],
    ['the card for what has no start', { buyItem: { id: '7', name: 'Mat' } }, byCard],
    [
      'payments that roll over',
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
  ])('is %s', (_, given, sent) => {
    expect(toSave(details(given))).toEqual(sent);
    // What the service buys by itself must not be bought a second time.
    expect(buysItem(details(given))).toBe('store_membership_id' in sent);
  });
});

/** To be called within a test: only there the clock stands still. */
const wrong =
  (given: Partial<DebitsuccessDetails>, isAccepted = true) =>
  () =>
    Object.fromEntries(Object.entries(faultsIn(details(given), isAccepted)).filter(([, fault]) => fault));

describe('DebitSuccess details', () => {
  const expired = { ...newPayMethod('bsb'), card: { ...card, expiryMonth: '11', expiryYear: '2026' } };

  it.each<[what: string, find: () => object, faults: object]>([
    ['are complete', wrong({ recurring: weekly }), {}],
    [
      'need consent and address',
      wrong({ extraFields: [{ ...zip, value: '' }] }, false),
      { term: true, zip: true },
    ],
    [
      'need the terms of payments',
      wrong({ recurring: newRecurringTerm('7') }),
      { startDate: true, termCount: true, amount: true },
    ],
    ['take a count of 0', wrong({ recurring: { ...weekly, termCount: 0 } }), {}],
    [
      'don’t begin yesterday',
      wrong({ recurring: { ...weekly, startDate: '2026-12-22' }, method: expired }),
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'take no card that has expired',
      wrong({ method: expired }),
      { expiryMonth: 'Your credit card is expired', expiryYear: 'Your credit card is expired' },
    ],
    [
      'ask nothing of a card that isn’t used',
      wrong({ method: { ...expired, type: 'directdebit' } }),
      {
        bsb1: true,
        bsb2: true,
        accountNo: true,
        accountName: true,
      },
    ],
  ])('%s', (_, find, faults) => expect(find()).toEqual(faults));
});
