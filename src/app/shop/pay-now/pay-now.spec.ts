import { formatMoney } from '@core/records/money';
import { isEnough } from './least-payment';
import { beyondDue, payButton, typed } from './pay-now';

describe('The pad', () => {
  it.each([
    ['007', '7', true],
    ['1.05', '1.05', true],
    ['12.50', '12.50', true],
    ['1.2.5', '1.25', true],
    ['1.055', '1.05', true],
    ['.5', '0.5', false],
    ['0.', '0.', false],
    ['1.', '1.', true],
    ['99999999999999999', '9999999999999999', true],
  ])('reads %s as %s', (keys, amount, isPayable) => {
    expect([...keys].reduce(typed, '0')).toBe(amount);
    expect(isEnough(amount)).toBe(isPayable);
  });
});

it.each([
  ['12.5', '12.50', ''],
  ['20.', 12.5, 'That is $7.50 more than what is due, which stays in your balance. '],
  ['20', undefined, ''],
  ['20', null, 'Nothing is due now: it stays in your balance. '],
])('of %s with %s due it says "%s"', (amount, due, text) => {
  expect(beyondDue(amount, due, (value) => formatMoney('$', value))).toBe(text);
});

it.each<[stored: boolean, paypal: boolean, once: boolean, paysmart: boolean, by: string, label: string]>([
  [false, false, true, true, 'none', ''],
  [true, false, false, false, 'method', 'Pay with Card'],
  [true, false, true, false, 'method', 'Pay with Card'],
  [false, true, false, false, 'paypal', 'Pay with Paypal'],
  [true, true, false, false, 'choice', 'Pay'],
  [true, true, true, false, 'paypal', 'Pay with Paypal'],
  [true, false, false, true, 'paypal', 'Pay with Paypal'],
  [true, true, false, true, 'paypal', 'Pay with Paypal'],
])(
  'with stored methods %s, PayPal %s, once by PayPal %s, Paysmart %s it pays by %s',
  (stored, paypal, isOnceByPaypal, isPaysmart, by, label) => {
    const online = { allow_clientpay_payments: stored, allow_paypal_payments: paypal };
    expect(payButton({ online, isOnceByPaypal, isPaysmart, method: 'Card' })).toEqual({ by, label });
  },
);
