/*
 * Runs `storedMethod` on one row of client data per case and checks the title and the value of the
 * last fact. That last fact is the expiry date for a card and the BSB for an account, so it shows
 * which kind was chosen.
 */
import { storedMethod } from './stored-method';

const card = { name: 'Ann Lee', ccnumber: '4242', exp_month: 3, exp_year: 2031 };
const account = { account_name: 'Ann Lee', account_no: '2211', bsb: '062104' };

describe('the stored payment method', () => {
  it.each<[string, object, string | undefined, string]>([
    ['a card', { credit_card: card }, 'Card', '03/2031'],
    ['a card before an account', { credit_card: card, direct_debit: account }, 'Card', '03/2031'],
    [
      'a card whose expiry date is hidden',
      { card_data: { ...card, exp_month: 0, exp_year: 0 } },
      'Card',
      '**/**',
    ],
    ['an account', { direct_debit: account }, 'Bank Account', '062104'],
    ["an account, on the client's own pages", { bank_account_data: account }, 'Bank Account', '062104'],
    ['nothing', { credit_card: null }, undefined, ''],
  ])('is %s', (_, data, title, last) => {
    const method = storedMethod({ ...data });
    expect(method?.title).toBe(title);
    // Without a stored method, `method` is null, and the missing fact is compared as an empty
    // string.
    expect(method?.facts.at(-1)?.[1] ?? '').toBe(last);
  });
});
