import { keptItemsText } from './kept-items-text';

it.each([
  [{ clients: 0, bookings: 0 }, ''],
  [{ clients: 1, bookings: 0 }, '<br/>They will keep <b>1 client</b> until you choose another trainer.'],
  [
    { clients: 2, bookings: 9 },
    '<br/>They will keep <b>9 upcoming bookings and 2 clients</b> until you choose another trainer.',
  ],
])('lists the bookings and clients that a deactivated trainer keeps: %j', (charge, text) => {
  expect(keptItemsText(charge)).toBe(text);
});
