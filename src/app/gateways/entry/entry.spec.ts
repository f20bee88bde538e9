import { setClock } from '@core/records/clock';
import { bankLayoutOf, missingInBankAccount, newBankAccount, toSaveBankAccount } from './bank-details';
import { MONTHS, expiryYears, isExpired, newCard, toSaveCard } from './card-details';

describe('a card', () => {
  beforeEach(() => setClock('2026-12-31 23:30'));
  afterEach(() => setClock());

  it('expires this month by default', () => {
    expect(newCard()).toMatchObject({ expiryMonth: '12', expiryYear: '2026' });
    expect([expiryYears()[0], expiryYears().at(-1)]).toEqual(['2026', '2035']);
    expect(MONTHS[7]).toEqual({ value: '08', title: '08 - August' });
  });

  it.each([
    ['11', '2026', true],
    ['12', '2026', false],
    ['01', '2027', false],
  ])('that expires in %s/%s is expired: %s', (expiryMonth, expiryYear, expired) =>
    expect(isExpired({ ...newCard(), expiryMonth, expiryYear })).toBe(expired),
  );

  it('is sent with the month as a number', () => {
    const card = { name: 'Ada', number: '4242', expiryMonth: '03', expiryYear: '2030' };
    expect(toSaveCard(card)).toEqual({ name: 'Ada', ccnumber: '4242', exp_month: 3, exp_year: 2030 });
  });
});

describe('a bank account', () => {
  const entered = { bsb1: '12', bsb2: '3456', accountNo1: '7654321', accountNo2: '00', accountName: 'Ada' };
  const account = { ...newBankAccount(), ...entered };

  it.each([
    ['554', '765432100', false],
    ['840', '', true],
    ['36', '', true],
    [undefined, '', true],
  ])('in country %s has the number "%s"', (country, account_no, isNumberMissing) => {
    const layout = bankLayoutOf(country);
    expect(toSaveBankAccount(layout, account).account_no).toBe(account_no);
    const missing = missingInBankAccount(layout, account);
    expect(Object.values(missing).some(Boolean)).toBe(isNumberMissing);
  });
});
