/*
 * Checks which edits to a stored event call for a clash check.
 */
import { mayClash } from './double-events';
import { EMPTY_FORM, type EventForm } from './event-form';

it.each<[Partial<EventForm>, boolean]>([
  [{ time: '09:00' }, true],
  [{ trainer_id: '4' }, true],
  [{ isEditRecurringSchedule: true }, true],
  [{ clientSelected: ['1', '2'] }, true],
  [{ clientSelected: [], notes: 'Mats', cost: 5 }, false],
])('checks for clashes if the time or trainer changes, or clients are added: %j', (changes, expected) => {
  // Client 1 is already stored, so choosing 1 and 2 adds one, while an empty selection only
  // removes.
  const stored = { ...EMPTY_FORM, clientSelected: ['1'] };
  expect(mayClash({ ...stored, ...changes }, stored)).toBe(expected);
});
