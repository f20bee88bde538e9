/*
 * Checks the conversion of programs from the stored format to the form and back. The table runs
 * stored days through both functions and compares the saved weeks. The last test builds a form
 * without a stored program and checks its ids, week lengths and plan order. Day keys need no
 * checking there, as the saved format leaves them out.
 */
import { type FormDay, type StoredProgram, newWeek, toForm, toSave } from './program-form';

const free = { unassigned_day: true };
const rest = { is_rest_day: true };
const position = (week: number | string, day: number | string) => ({
  program_week_number: week,
  program_day_number: day,
});
/**
 * Has no assign_id, which is why the table test expects null for it.
 */
const program = (week_days: StoredProgram['week_days']): StoredProgram => ({
  program_id: '4',
  program_details: { program_name: 'Strong back', program_description: 'With a band.' },
  week_days,
});

describe('program form', () => {
  // Each case has a title, the stored days and the expected weeks. Weeks 2 and 10 must come out as
  // first and second, which sorting as text would reverse. A rest day loses its plans, and a rest
  // flag of '0' leaves the day free.
  it.each([
    ['no days at all', [], [[free, free, free, free, free, free, free]]],
    [
      'days with numbers as text, in any order',
      [
        { ...position('1', '3'), workouts_day: { 40: 'B', 12: 'A' } },
        { ...position('1', '0'), is_rest_day: '1' },
      ],
      [[rest, free, free, { workouts_day: '12,40' }, free, free, free]],
    ],
    [
      'weeks with gaps between them',
      [
        { ...position(10, 6), is_rest_day: 1 },
        { ...position(2, 0), workouts_day: { 12: 'A' } },
      ],
      [
        [{ workouts_day: '12' }, free, free, free, free, free, free],
        [free, free, free, free, free, free, rest],
      ],
    ],
    [
      'a day without plans, and a rest day that has plans',
      [
        { ...position(1, 0), workouts_day: {} },
        { ...position(1, 1), is_rest_day: 1, workouts_day: { 12: 'A' } },
        { ...position(1, 2), is_rest_day: '0', workouts_day: null },
      ],
      [[free, rest, free, free, free, free, free]],
    ],
  ])('opens and saves %s', (_, stored, week_days) => {
    const opened = program(stored);
    expect(toSave(toForm(opened), opened)).toEqual({
      program_details: opened.program_details,
      week_days,
      program_id: '4',
      assign_id: null,
    });
  });

  it('saves a new program in order', () => {
    const week = newWeek();
    const day = (change: Partial<FormDay>): FormDay => ({ ...week[0], ...change });
    // Changes only the first of 14 days, so the other days stay free.
    const form = { ...toForm(), weeks: [[day({ plans: ['9', '12'] }), ...week.slice(1)], newWeek()] };
    const { week_days, program_id, assign_id } = toSave(form);
    expect([program_id, assign_id]).toEqual(['', '']);
    expect(week_days.map((days) => days.length)).toEqual([7, 7]);
    // As text, 12 would sort before 9, so this fails if the ids are not compared as numbers.
    expect(week_days[0][0]).toEqual({ workouts_day: '9,12' });
  });
});
