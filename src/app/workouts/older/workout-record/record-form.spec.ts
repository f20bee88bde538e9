/*
 * Checks how an older plan turns into a request and back, using one shared plan with awkward
 * input. The plan goes through `keyedEntries` and `toWorkoutForm` once, giving `planned`. The
 * tests derive new forms from it instead of changing it, so they don't depend on their order.
 */
import { WorkoutHistoryRecordModel } from '../../workout-history.model';
import { PlanEntry, keyedEntries } from '../plan-entry';
import { storedValues, toRecord, toWorkoutForm, withStored } from './record-form';

const sets = (names: string[], ...values: string[][]) => ({ names, values, records: {} });
/**
 * The key number runs on through sub-exercises, so the second exercise "12" is `12-4`: 30 takes
 * position 2 and its sub-exercise 31 takes 3.
 */
const PLAN = [
  new PlanEntry({ id: '12', sets: sets(['Weight', 'Reps'], ['40 kg', '10'], ['40', '8-10']) }),
  new PlanEntry({
    id: '30',
    sets: sets(['Not Applicable (Skip)'], ['0']),
    sub_exercises: [{ id: '31', sets: sets(['Rest Period'], ['1m 30s']) }],
  }),
  new PlanEntry({ id: '12', sets: sets(['Distance', 'Time'], ['2 miles', '90']) }),
];
const planned = toWorkoutForm(keyedEntries(PLAN));

describe('the record of an older plan', () => {
  it('identifies sets by exercise and position, even if an exercise occurs twice', () => {
    // One of two sets is done, so the schedule must contain both 1 and 0.
    const form = { ...planned, '12-1': { ...planned['12-1'], done: [true, false] } };
    expect(toRecord(form)).toEqual({
      exercises: {
        '12-1': { 1: { Weight: [40, 'kg'], Reps: [10] }, 2: { Weight: [40, 'kg'], Reps: ['8-10'] } },
        '30-2': { 1: { 'Not Applicable (Skip)': [0] } },
        '31-3': { 1: { 'Rest Period': [1, 30] } },
        '12-4': { 1: { Distance: [2, 'miles'], Time: [90, 0] } },
      },
      sets_schedule: {
        'exercises[12-1][1]': { 1: 1 },
        'exercises[12-1][2]': { 2: 0 },
        'exercises[30-2][1]': { 1: 0 },
        'exercises[31-3][1]': { 1: 0 },
        'exercises[12-4][1]': { 1: 0 },
      },
    });
  });

  // The stored field says `RestPeriod` while the column is "Rest Period", so this also covers
  // matching without spaces. The second weight, "45", has no unit and keeps the planned kg. The
  // missing reps become 0, but the missing time stays at 90 minutes.
  it('copies values from another record, and keeps missing units and times', () => {
    const { cells, schedule } = storedValues(
      new WorkoutHistoryRecordModel({
        data: {
          '12-1': {
            sets: {
              1: { 'exercises[12-1][1][Weight][]': '42.5 lbs', 'exercises[12-1][1][Reps][]': '9' },
              2: { 'exercises[12-1][2][Weight][]': '45' },
            },
            sets_schedule: { 'exercises[12-1][2]': { is_finished: '1' } },
          },
          '31-3': { sets: { 1: { 'exercises[31-3][1][RestPeriod][]': { min: '2', sec: '5' } } } },
        },
      }),
    );
    const { exercises, sets_schedule } = toRecord(withStored(planned, { cells, schedule }));
    expect(exercises).toMatchObject({
      '12-1': { 1: { Weight: [42.5, 'lbs'], Reps: [9] }, 2: { Weight: [45, 'kg'], Reps: [0] } },
      '31-3': { 1: { 'Rest Period': [2, 5] } },
      '12-4': { 1: { Distance: [0, 'miles'], Time: [90, 0] } },
    });
    expect(sets_schedule).toMatchObject({ 'exercises[12-1][1]': { 1: 0 }, 'exercises[12-1][2]': { 2: 1 } });
  });
});
