/*
 * Checks for each number and calling code which prefix is shown before it and what is dialled.
 */
import { codeBefore, numberToCall } from './phone';

it.each([
  ['151 234', '49', '+49', '+49 151 234'],
  ['0151 234', '49', '+49', '0151 234'],
  [' +61 491', '49', '', '+61 491'],
  ['151 234', undefined, '', '151 234'],
])('shows and calls %o with the code %s', (phone, code, before, called) => {
  expect([codeBefore(phone, code), numberToCall(phone, code)]).toEqual([before, called]);
});
