/*
 * Covers both ways a stored record becomes a plan, for display and for editing, and the date texts
 * of the history list. One shared record feeds the conversions: its second set has no Reps, and
 * its field names spell the rest column both with and without a space.
 */
import { WorkoutHistoryListModel, WorkoutHistoryRecordModel } from './workout-history.model';

const RECORD = new WorkoutHistoryRecordModel({
  workout_id: '30',
  date_history: '2024-03-05',
  data: {
    '12-1': {
      id: '12',
      name: 'Squat',
      headers: ['Weight', 'Reps', 'Rest Period'],
      sets_schedule: { 1: 1 },
      sets: {
        1: {
          'exercises[12-1][1][Weight][]': '12 kg',
          'exercises[12-1][1][Reps][]': '8-10',
          'exercises[12-1][1][RestPeriod][]': { min: 1, sec: 30 },
        },
        2: { 'exercises[12-1][2][Weight][]': '0', 'exercises[12-1][2][Rest Period][]': { min: 0, sec: 45 } },
      },
    },
  },
});

describe('recorded workouts', () => {
  it('can be shown and edited as plans', () => {
    const [shown] = RECORD.toWorkout().exercises;
    expect(shown.sets.values).toEqual([
      ['12 kg', '8-10', '1m 30s'],
      ['0', undefined, '0m 45s'],
    ]);
    const [edited] = RECORD.toOrignalWorkout().exercises;
    // "12 kg" is edited as the number 12, while "8-10" stays text. "0" stays a string too, because
    // a parsed zero is falsy and the conversion falls back to the original value.
    expect(edited.sets.values).toEqual([
      [{ value: 12 }, { value: '8-10' }, { min: 1, sec: 30 }],
      [{ value: '0' }, { value: undefined }, { min: 0, sec: 45 }],
    ]);
    expect(RECORD.toOrignalWorkout()).toMatchObject({ id: '30', date_history: '2024-03-05' });
  });

  it('are listed with formatted dates, even if the list is created twice', () => {
    const list = new WorkoutHistoryListModel({ data: [{ date: '2024-03-05 09:00:00' }] });
    expect(list.data).toEqual([{ date: '2024-03-05 09:00:00', dateText: '05, Mar 2024' }]);
    expect(new WorkoutHistoryListModel(list)).toEqual(list);
    expect(new WorkoutHistoryListModel({}).data).toEqual([]);
  });
});
