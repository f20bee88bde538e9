/*
 * Checks the rules of the pay page that need no component: typing an amount, the least amount, the
 * note about overpaying and the choice of the pay button. Each table row is one case.
 */
import { formatMoney } from '@core/records/money';
import { isPayable } from './minimum-payment';
import { overpaymentNote, payButton, appendKey } from './pay-now';

describe('the number pad', () => {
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
  ])('turns the keys %s into %s', (keys, amount, canPay) => {
    // Types the keys one by one, starting from "0" as the page does. For "1.2.5" the second point
    // is ignored, giving "1.25", and of seventeen nines only sixteen are kept.
    expect([...keys].reduce(appendKey, '0')).toBe(amount);
    expect(isPayable(amount)).toBe(canPay);
  });
});

it.each([
  ['12.5', '12.50', ''],
  ['20.', 12.5, "That's $7.50 more than the amount due. The extra will stay in your balance. "],
  ['20', undefined, ''],
  ['20', null, 'Nothing is due right now, so this will stay in your balance. '],
])('paying %s with %s due shows "%s"', (amount, due, text) => {
  // For "20." with 12.5 due, the unfinished amount counts as 20, and 20 - 12.5 gives the $7.50 in
  // the note.
  expect(overpaymentNote(amount, due, (value) => formatMoney('$', value))).toBe(text);
});

// Paysmart turns a stored method into PayPal even where PayPal itself is off, while the one-off
// setting does so only if PayPal is allowed. With both ways off, Paysmart and the setting together
// still give no way to pay.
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
  'stored method %s, PayPal %s, one-offs by PayPal %s, Paysmart %s: pays by %s',
  (stored, paypal, isOneOffByPaypal, isPaysmart, by, label) => {
    const online = { allow_clientpay_payments: stored, allow_paypal_payments: paypal };
    expect(payButton({ online, isOneOffByPaypal, isPaysmart, method: 'Card' })).toEqual({ by, label });
  },
);
