/*
 * Compares the whole HTML text for no, one and several leftovers, which covers the plural nouns
 * and the verb too.
 */
import { chargeText } from './charge-text';

it.each([
  [{ clients: 0, bookings: 0 }, ''],
  [{ clients: 1, bookings: 0 }, '<br/><b>1 client</b> stays theirs until you choose somebody else.'],
  [
    { clients: 2, bookings: 9 },
    '<br/><b>9 coming bookings and 2 clients</b> stay theirs until you choose somebody else.',
  ],
])('says what a deactivated trainer still has: %j', (charge, text) => {
  expect(chargeText(charge)).toBe(text);
});
