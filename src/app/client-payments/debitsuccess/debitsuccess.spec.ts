/*
 * Checks how server data about Debitsuccess is turned into what the pages show, and which errors
 * the forms for schedules and suspensions give. The tables hold small records with just the fields
 * that a case needs, so they also show that missing fields are tolerated. The current day is an
 * argument for the form errors, while `holdsPayments` reads it from the clock, which its test
 * therefore sets.
 */
import { setClock } from '@core/records/clock';
import { scheduleErrors, suspensionErrors } from './debit-schedules';
import { debitsuccessMethod, debitsuccessRecord, holdsPayments, subAccount } from './debitsuccess-record';

/**
 * The month has one digit on purpose: the cases expect it to be shown as "07/2031".
 */
const CARD = { name: 'Ben', ccnumber: '4242', exp_month: '7', exp_year: '2031' };
const ACCOUNT = { account_name: 'B Carter', account_no: '89', bsb: '062104' };
/**
 * Puts the details at the nested place where `debitsuccessMethod` looks for those that the
 * provider has confirmed.
 */
const knows = (Paymethod: object) => ({ ds_customer: { Paymethod } });

describe('Debitsuccess payment method', () => {
  it.each([
    ['nothing', {}, false, null],
    [
      'a card that the provider has, rather than a bank account',
      {
        clientpay_data: { credit_card: CARD, direct_debit: ACCOUNT },
        ...knows({ AccountHolder: 'BEN CARTER', AccountNo: 'X', CreditCardType: 'Visa' }),
      },
      false,
      ['**** **** **** 4242', 'BEN CARTER', '07/2031'],
    ],
    [
      'a bank account with a hidden number',
      {
        clientpay_data: { direct_debit: ACCOUNT },
        ...knows({ AccountHolder: 'BEN CARTER', AccountNo: 'XXXX89' }),
      },
      false,
      ['****89', 'BEN CARTER'],
    ],
    [
      "the client a card that the provider doesn't have yet",
      { card_data: CARD },
      true,
      ['**** **** **** 4242', 'Ben', '07/2031'],
    ],
    ['the business only the expiry date of that card', { card_data: CARD }, false, ['', '', '07/2031']],
  ])('shows %s', (_, data, isClientApp, shown) => {
    const method = debitsuccessMethod(data, isClientApp);
    // Flattens a method into its number followed by the values of its facts, so a case can list
    // them in one row. A null method stays null.
    expect(method && [method.number, ...method.facts.map(([, value]) => value)]).toEqual(shown);
  });
});

// The ids differ from the keys on purpose: the note is found by the suspension's `ds_id` 8, not by
// its key 3. The membership 17 comes from the schedule with the key 1.
it('a Debitsuccess record has the linked membership and the notes of suspensions', () => {
  const data = {
    has_membership_connected: '1',
    ds_schedules: { 1: { ds_id: '5', membership_client_id: '17' }, 2: { ds_id: '6' } },
    ds_suspensions: { 3: { ds_id: '8' } },
    ds_susp_notes: { 8: 'Ill' },
    ds_customer: { DateAccountStarted: '2026-03-05' },
  };
  expect(debitsuccessRecord(data)).toMatchObject({
    membershipId: '17',
    schedules: [{ ds_id: '5' }, { ds_id: '6' }],
    suspensions: [{ note: 'Ill' }],
    started: '05 March, 2026',
    term: '',
  });
  // A client without any data gets empty lists and texts rather than an error.
  expect(debitsuccessRecord({})).toMatchObject({ membershipId: '', schedules: [], suspensions: [] });
});

// The cases lie on either side of each limit: the first and last days of a suspension count, the
// day before it and the day after it don't.
it.each([
  ['24 Dec 2026', '', false],
  ['23 Dec 2026', '', true],
  ['01 Dec 2026', '23 Dec 2026', true],
  ['01 Dec 2026', '22 Dec 2026', false],
])('a suspension from %s to "%s" holds payments on 23 December: %s', (start_date, end_date, isHeld) => {
  // The hour is late in the day to show that a suspension ending on that date still counts in the
  // evening.
  setClock('2026-12-23 18:00');
  expect(holdsPayments({ ds_id: '8', start_date, end_date, note: '' })).toBe(isHeld);
  setClock();
});

it('another account is shown even if most of its details are missing', () => {
  expect(subAccount({ id: 7, status: 'active' })).toMatchObject({
    isCancelled: false,
    term: '',
    schedules: [],
  });
});

const TODAY = '2026-12-23';
const START = 'Start date must be in the future';

// Today itself is too early for a start, while the previous schedule may end on the very day the
// new one starts. The first case shows that several errors are reported at once.
it.each([
  [{ start: null, amount: 0, previousEnd: null }, [START, 'Amount must be above 0']],
  [{ start: TODAY, amount: 5, previousEnd: null }, [START]],
  [{ start: '2026-12-24', amount: 5, previousEnd: '2026-12-24' }, []],
  [
    { start: '2026-12-24', amount: 5, previousEnd: '2026-12-23' },
    ['End date should not be less than start date'],
  ],
])('a schedule %j has the errors %j', (schedule, errors) => {
  // Fields without an error are false and are filtered out. The rest keep the order of the keys in
  // `scheduleErrors`, so the expected lists must follow it.
  expect(Object.values(scheduleErrors(schedule, TODAY)).filter(Boolean)).toEqual(errors);
});

// The number of cycles matters only if `paymentCycles` is set: null passes in the first case, and
// 0 fails in the second.
it.each([
  [{ start: '2026-12-24', paymentCycles: false, cycles: null }, []],
  [{ start: '2026-12-24', paymentCycles: true, cycles: 0 }, ['Number of Payment Cycles must be above  0']],
  [{ start: null, paymentCycles: true, cycles: 2 }, [START]],
])('a suspension %j has the errors %j', (suspension, errors) => {
  expect(Object.values(suspensionErrors(suspension, TODAY)).filter(Boolean)).toEqual(errors);
});
