/*
 * Checks the way from event form to schedule and back, the end date rules and which parts of a
 * series can be edited. The clock is fixed before each test and released after it, so the expected
 * dates can be written out and count from 10 June 2026.
 */
import { setClock } from '@core/records/clock';
import { EMPTY_FORM, type EventForm } from '../event/event-form';
import { endDateError, getRepeatEnd, editableParts, toSchedule, withSchedule } from './schedule';

beforeEach(() => setClock('2026-06-10 23:30'));
afterEach(() => setClock());

const form = (changes: Partial<EventForm>): EventForm => ({ ...EMPTY_FORM, isRecurring: true, ...changes });

// The last two cases differ only in undefined and null: undefined is an end not chosen yet and
// gives the custom type, null is a series without an end.
it.each<[string, Partial<EventForm>, object]>([
  ['the day of the month', { repeat_type: 'monthly', repeat_on: '15' }, { monthDay: '15' }],
  [
    'today as the day of the month if only weekdays are set',
    { repeat_on: '5', repeatDays: ['5'] },
    { monthDay: '10' },
  ],
  ['fortnightly for every second week', { frequency: 2 }, { repeat_type: 'fortnightly' }],
  ['no end chosen yet', {}, { repeat_end: undefined, repeat_end_type: 'custom' }],
  ['no end date', { repeat_end: null }, { repeat_end_type: '0' }],
])('the form starts with %s', (_, changes, expected) => {
  expect(toSchedule(form(changes))).toMatchObject(expected);
});

it('the schedule is returned to the event form', () => {
  const schedule = { ...toSchedule(form({})), repeatDays: ['1', '5'], monthDay: '15' };
  expect(withSchedule(form({}), schedule, true)).toMatchObject({ repeat_on: '1,5', repeatDays: ['1', '5'] });
  const monthly = withSchedule(form({}), { ...schedule, repeat_type: 'monthly' }, true);
  expect(monthly.repeat_on).toBe('15');
});

// The event is on the 4th. Day 4 is just its own date, so a new series moved to the 20th takes 20,
// while day 5 was picked separately and stays. A stored series keeps its 4.
it.each([
  ['4', true, '20'],
  ['5', true, '5'],
  ['4', false, '4'],
])(
  'a monthly series follows a new event to another date, unless it has its own day: %s',
  (monthDay, isNew, day) => {
    const event = form({ date: '2026-06-04', repeat_type: 'monthly' });
    const monthly = withSchedule(event, { ...toSchedule(event), monthDay }, isNew);
    expect(toSchedule({ ...monthly, date: '2026-07-20' }).monthDay).toBe(day);
  },
);

it("the end date can't be before the current one", () => {
  expect([getRepeatEnd('3'), getRepeatEnd('6'), getRepeatEnd('custom'), getRepeatEnd('0')]).toEqual([
    '2026-09-10',
    '2026-12-10',
    '2026-07-10',
    null,
  ]);
  // Months count from the event's date if it is still ahead, otherwise from today: 1 June has
  // passed, so three months end on 10 September.
  expect([getRepeatEnd('3', '2026-10-31'), getRepeatEnd('3', '2026-06-01')]).toEqual([
    '2027-01-31',
    '2026-09-10',
  ]);
  const fault = (repeat_end: string | null | undefined, storedEnd?: string) =>
    endDateError({ ...toSchedule(form({})), repeat_end }, storedEnd);
  // No end passes even where an end was stored, and today itself is still allowed. With a stored
  // end the new date is measured against that one, so 1 June 2024 is refused for being before 30
  // June 2024.
  expect(fault(null, '2026-06-30')).toBe('');
  expect(fault('2026-06-10')).toBe('');
  expect(fault(undefined)).toBe('Select a recurring end date');
  expect(fault('2026-06-09')).toBe("'Repeat Until' does not allow date in the past");
  expect(fault('2024-06-01', '2024-06-30')).toBe(
    'New until date value should not be less than current until date value (Jun 30, 2024)',
  );
});

// The flags stand for schedule, type and frequency. A stored series is closed until isUpdate is
// set, and then a weekly one opens only its schedule.
it.each([
  ['new', null, false, [true, true, true]],
  ['stored', 'weekly', false, [false, false, false]],
  ['weekly', 'weekly', true, [true, false, false]],
  ['monthly', 'monthly', true, [true, true, true]],
])('a %s series can be edited in part (%s, edited: %s)', (_, repeat_type, isUpdate, parts) => {
  const stored = repeat_type ? form({ repeat_type }) : null;
  const { schedule, type, frequency } = editableParts({ ...toSchedule(form({})), isUpdate }, stored);
  expect([schedule, type, frequency]).toEqual(parts);
});
