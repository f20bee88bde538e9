import { setClock } from '@core/records/clock';
import { paysmartForm } from '../client-gateway-settings';
import { toTyped } from '../entry/extra-fields';
import { newPayMethod } from '../entry/pay-method';
import { type PaysmartDetails, faultsIn, toSave, toTerm } from './paysmart-details';

beforeEach(() => setClock('2026-12-23 23:30'));
afterEach(() => setClock());

const card = { name: 'Ann Lee', number: '4242424242424242', expiryMonth: '03', expiryYear: '2030' };
const extraOf = (values: object) =>
  toTyped(
    paysmartForm({
      clientpay_form_data: {
        clientpay_extra_fields: { Suburb: 'A', State: 'B', PostCode: 'C', Address: 'D', ...values },
      },
    }).extraFields,
    '0000 000 000',
  );
const stored = { Mobile: '0491 570 006', Birthday: '12 Mar', birthday_year: '1990' };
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

const details = (changes: Partial<PaysmartDetails> = {}): PaysmartDetails => ({
  clientId: '9',
  paymentName: 'Training',
  term: { ...toTerm(), startDate: '2026-12-23', termCount: 12, amount: 65 },
  method: { ...newPayMethod('bsb'), card },
  extraFields: extraOf(stored),
  isAdd: true,
  ...changes,
});

describe('What Paysmart is asked to collect', () => {
  it('is what the business has agreed on', () =>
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

  it('is for a buyer what the store says, whatever the form holds', () => {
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
    // Only a day that the store leaves open is the buyer's.
    expect(toSave(details({ buyItem: { ...gold, startDate: '' } }))).toMatchObject({
      ...common,
      recpayment: { ...recpayment, payment_start_date: '2026-12-23' },
      start_date: '2026-12-23',
    });
  });
});

const wrong = (given: Partial<PaysmartDetails>, isAccepted = true) =>
  Object.fromEntries(Object.entries(faultsIn(details(given), isAccepted)).filter(([, fault]) => fault));

describe('Paysmart details', () => {
  const expired = { ...newPayMethod('bsb'), card: { ...card, expiryMonth: '11', expiryYear: '2026' } };
  const past = { ...toTerm(), startDate: '2026-12-22', unlimited: true, amount: 1 };
  const invalid = 'Mobile phone is invalid';

  it.each<[what: string, given: Partial<PaysmartDetails>, faults: object]>([
    ['are complete', {}, {}],
    [
      'need the terms of payments',
      { paymentName: ' ', term: toTerm() },
      { paymentName: true, startDate: true, termCount: true, amount: true },
    ],
    [
      'need a day from a buyer, and nothing else about payments',
      { paymentName: '', term: toTerm({ ...gold, startDate: undefined }), buyItem: gold },
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'need a birthday that can be read',
      { extraFields: extraOf({ ...stored, birthday_year: 'x' }) },
      { Birthday: true },
    ],
    [
      'take no mobile number of nine digits',
      { extraFields: extraOf({ ...stored, Mobile: '049157000' }) },
      { Mobile: invalid },
    ],
    [
      'tell of mobile number and birthday before the start',
      { extraFields: extraOf({ Mobile: '1491570006', Birthday: '2026-12-24' }), term: past },
      { Mobile: invalid, Birthday: 'Birthday must not be in the future' },
    ],
    ['may name today as a birthday', { extraFields: extraOf({ ...stored, Birthday: '2026-12-23' }) }, {}],
    [
      'tell of the start before the card',
      { term: past, method: expired },
      { startDate: 'Start date must not be in the past' },
    ],
    [
      'take no card that has expired',
      { method: expired },
      { expiryMonth: 'Your credit card is expired', expiryYear: 'Your credit card is expired' },
    ],
  ])('%s', (_, given, faults) => expect(wrong(given)).toEqual(faults));

  it('need consent', () => expect(wrong({}, false)).toEqual({ term: true }));
});
