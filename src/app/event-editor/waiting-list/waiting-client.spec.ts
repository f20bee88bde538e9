/*
 * Checks that the booking question announces a larger class once all spots are taken, with room
 * for one more than are booked, but not for -1 spots.
 */
import { bookingQuestion, toWaiting } from './waiting-client';

it.each([
  [11, 12, 'add'],
  [12, 12, "increase class 'Max number' value to 13 clients and add"],
  [14, 12, "increase class 'Max number' value to 15 clients and add"],
  [14, -1, 'add'],
])('says how a class grows for a waiting client: %i booked, %i spots', (booked, spots, action) => {
  const question = bookingQuestion(toWaiting({ id: '1', name: 'Ana' }), 'Class', booked, spots);
  expect(question).toBe(`Are you sure you want to ${action} Ana to the Class?`);
});
