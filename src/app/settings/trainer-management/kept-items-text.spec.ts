/*
 * Checks both texts against the same counts: what the trainer keeps, and how many past bookings
 * are left to reconcile. Zero counts must give empty strings, and the other cases cover singular
 * and plural nouns.
 */
import { keptItemsText, unreconciledText } from './kept-items-text';

it.each([
  [{ clients: 0, bookings: 0, unreconciled: 0 }, '', ''],
  [
    { clients: 1, bookings: 0, unreconciled: 1 },
    'They will keep <b>1 client</b> until you choose another trainer.',
    'Still to be reconciled: <b>1 past booking</b>.',
  ],
  [
    { clients: 2, bookings: 9, unreconciled: 6 },
    'They will keep <b>9 upcoming bookings and 2 clients</b> until you choose another trainer.',
    'Still to be reconciled: <b>6 past bookings</b>.',
  ],
])('lists what a deactivated trainer keeps and what is left to do: %j', (charge, kept, left) => {
  expect([keptItemsText(charge), unreconciledText(charge)]).toEqual([kept, left]);
});
