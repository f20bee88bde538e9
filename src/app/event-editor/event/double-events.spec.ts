import { isMoved } from './double-events';
import { EMPTY_FORM, type EventForm } from './event-form';

it.each<[Partial<EventForm>, boolean]>([
  [{ time: '09:00' }, true],
  [{ trainer_id: '4' }, true],
  [{ isEditRecurringSchedule: true }, true],
  [{ notes: 'Mats', cost: 5 }, false],
])('checks for clashes if the time or trainer changes: %j', (changes, expected) => {
  expect(isMoved({ ...EMPTY_FORM, ...changes }, EMPTY_FORM)).toBe(expected);
});
