/*
 * Checks the rules for a recurring plan, the request made from it and its errors, without
 * rendering the form. Small builders turn each user action into a `Step`, and `after` applies them
 * from left to right to a new repeating plan. Their order matters, since a rule works on what
 * earlier steps have left. The clock is fixed, as an end date can count from today.
 */
import { setClock } from '@core/records/clock';
import {
  type RecurringAssignment as Assignment,
  assignmentErrors,
  newAssignment,
  toAssignmentRequest,
  withEnd,
  withEndType,
  withStart,
  withType,
} from './recurring-assignment';

// The last day of a month, so that adding months can meet a shorter one: six months later is 28
// February 2027. It is also late in the evening, when the date in UTC can already be the next day.
beforeEach(() => setClock('2026-08-31 23:30'));
afterEach(() => setClock());

type Step = (assignment: Assignment) => Assignment;
const start = (day: string) => (assignment: Assignment) => withStart(assignment, day);
const type = (name: string) => (assignment: Assignment) => withType(assignment, name);
const until = (choice: Assignment['repeat_end_type']) => (assignment: Assignment) =>
  withEndType(assignment, choice);
const end = (day: string) => (assignment: Assignment) => withEnd(assignment, day);
/**
 * Writes the fields directly, without the rules, so nothing else in the plan adapts.
 */
const set = (changes: Partial<Assignment>) => (assignment: Assignment) => ({ ...assignment, ...changes });
const after = (...steps: Step[]) =>
  steps.reduce((assignment, step) => step(assignment), newAssignment({ repeat: true }));

// In the second case, the end is first counted from today. The start on 30 November 2024 then
// moves it three months on, to a 30 February that doesn't exist, so it becomes the 28th. In the
// last case, moving the start from the 5th to the 9th leaves `repeat_on` at 5.
describe('a recurring plan', () => {
  it.each<[string, Step[], Partial<Assignment>]>([
    [
      'repeats on the weekday of its new start date',
      [start('2024-03-06'), start('2024-03-08')],
      { repeatDays: ['5'] },
    ],
    ['ends later if it starts later', [until('3'), start('2024-11-30')], { repeatEnd: '2025-02-28' }],
    ['ends some months from today if it has no start date', [until('6')], { repeatEnd: '2027-02-28' }],
    [
      'keeps an end date that the user has selected',
      [start('2024-03-06'), until('6'), end('2024-04-01'), start('2024-03-07')],
      { repeat_end_type: 'custom', repeatEnd: '2024-04-01' },
    ],
    [
      'repeats monthly on the day of its start date',
      [start('2024-03-05'), type('monthly'), start('2024-03-09')],
      { repeat_on: '5' },
    ],
  ])('%s', (_, steps, expected) => {
    // Compares just the fields that a case lists; the others may have any value.
    expect(after(...steps)).toMatchObject(expected);
  });

  it('is sent in the format of each type of plan', () => {
    // The start is a Wednesday, day 3; `set` adds Monday. Three months from 6 March give the end
    // date, 6 June.
    const weekly = after(start('2024-03-06'), set({ repeatDays: ['1', '3'] }), until('3'));
    const series = { 'is-recurring': 1, frequency: 1 };
    expect(toAssignmentRequest(weekly, 'workout')).toEqual({
      ...series,
      workout_start_date: '2024-03-06',
      repeat_on: 1,
      repeatype: 'weekly',
      end_date: '2024-06-06',
      repeat_days: ['1', '3'],
    });

    const monthly = after(start('2024-03-05'), type('monthly'), until('0'), set({ frequency: null }));
    // An endless plan sends `repeat_unlimited` in place of `end_date`, and a frequency of null
    // goes out as an empty string.
    const endless = {
      'is-recurring': 1,
      repeat_unlimited: 1,
      repeatype: 'monthly',
      frequency: '',
      repeat_days: [],
    };
    expect(toAssignmentRequest(monthly, 'workout')).toEqual({
      ...endless,
      workout_start_date: '2024-03-05',
      repeat_on: '05',
    });
    // The type of plan is the prefix of the start date's key. It also decides the format of the
    // day: "05" for a workout, the number 5 for nutrition.
    expect(toAssignmentRequest(monthly, 'nutrition')).toEqual({
      ...endless,
      nutrition_start_date: '2024-03-05',
      repeat_on: 5,
    });
  });

  it("is sent without an end if it has no start date or doesn't repeat", () => {
    const dated = after(start('2024-03-06'), until('3'));
    // Clearing the start date empties the whole request, although the plan still repeats.
    expect(toAssignmentRequest(withStart(dated, ''), 'workout')).toEqual({});
    expect(toAssignmentRequest({ ...dated, repeat: false }, 'workout')).toEqual({
      workout_start_date: '2024-03-06',
      'is-recurring': 0,
      repeat_on: 1,
    });
  });

  it.each<[string, Partial<Assignment>, string[]]>([
    ['a plan for no particular day', { startDate: '' }, []],
    ['a plan that needs a start date', { startDate: '', isStartRequired: true }, ['startDate', 'repeatEnd']],
    ['a series without an end', { repeatDays: [] }, ['repeatEnd']],
    ['an endless series', { repeat_end_type: '0' }, []],
    ['a weekly series without days', { repeat_end_type: '0', repeatDays: [] }, ['repeatDays']],
    ['a daily series without days', { repeat_end_type: '0', repeatDays: [], repeat_type: 'daily' }, []],
  ])('finds the errors in %s', (_, changes, expected) => {
    // The base plan repeats weekly from 6 March and has no end yet, hence `repeatEnd` in the cases
    // that don't choose one. Missing days aren't reported beside it: they show up once the end is
    // settled.
    const errors = assignmentErrors({ ...after(start('2024-03-06')), ...changes }, { clients: false });
    const found = Object.entries(errors).filter(([, error]) => error);
    // The order counts too: the names must come in the order of the keys in the result.
    expect(found.map(([name]) => name)).toEqual(expected);
  });

  it('asks for the days of the week last', () => {
    const assignment = after(start('2024-03-06'), until('0'), set({ repeatDays: [] }));
    // An error passed in from the rest of the form is kept, and it holds back the one for the
    // days.
    expect(assignmentErrors(assignment, { clients: true })).toMatchObject({
      clients: true,
      repeatDays: false,
    });
  });
});
