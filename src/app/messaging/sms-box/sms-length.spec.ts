/*
 * Pins the credit count at the edges of each part and the cut through a surrogate pair.
 */
import { cutOff, smsCredits } from './sms-length';

it.each([
  [false, [0, 1, 160, 161, 306, 307, 459, 460, 612], [0, 1, 1, 2, 2, 3, 3, 4, 4]],
  [true, [0, 70, 71, 126, 127, 189, 190, 252, 280], [0, 1, 2, 2, 3, 3, 4, 4, 4]],
])('charges a credit for each part (UNICODE: %s)', (isUnicode, lengths, credits) => {
  // With UNICODE, 126 characters fill two parts of 63, so 127 costs a third credit.
  expect(lengths.map((length) => smsCredits(length, isUnicode))).toEqual(credits);
});

it('never cuts an emoji in half', () => {
  // The emoji takes two UTF-16 units, so limit 3 splits it and drops the remaining half.
  expect([3, 4].map((limit) => cutOff('Hi😀!', limit))).toEqual(['Hi', 'Hi😀']);
});
