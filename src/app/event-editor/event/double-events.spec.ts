import { clashQuestion, isMoved } from './double-events';
import { EMPTY_FORM, type EventForm } from './event-form';

const [THERE, SURE] = [
  'There is already another event booked in during this time frame.',
  'Are you sure you want to continue?',
];
const days = (count: number) => Array.from({ length: count }, (_, at) => `2026-07-0${at + 1} 18:00:00`);

it.each<[string, unknown, string]>([
  ['nothing', 0, ''],
  ['one event', 1, `${THERE}<br/>${SURE}`],
  ['one date of a series', { dates: days(1) }, `${THERE}<br/><b>Wed 1 Jul 2026, 6:00 PM</b><br/>${SURE}`],
])('asks before double-booking a trainer: %s', (_, found, text) => {
  expect(clashQuestion(found)).toBe(text);
});

it('lists only the first dates of a long series', () => {
  expect(clashQuestion({ dates: days(7) })).toContain('Sun 5 Jul 2026, 6:00 PM<br/>and 2 more');
});

it.each<[Partial<EventForm>, boolean]>([
  [{ time: '09:00' }, true],
  [{ trainer_id: '4' }, true],
  [{ isEditRecurringSchedule: true }, true],
  [{ notes: 'Mats', cost: 5 }, false],
])('checks for clashes if the time or trainer changes: %j', (changes, expected) => {
  expect(isMoved({ ...EMPTY_FORM, ...changes }, EMPTY_FORM)).toBe(expected);
});
