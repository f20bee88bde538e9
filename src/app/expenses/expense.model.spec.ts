/*
 * Checks what `ExpenseModel` derives from raw records: the schedule as unit, count and text, and
 * the next due date, which depends on a clock set by the test.
 */
import { setClock } from '@core/records/clock';
import { ExpenseModel } from './expense.model';

describe('ExpenseModel', () => {
  afterEach(() => setClock());

  // Four weeks become 2 fortnights, while 3 is odd and stays weekly. Days are read despite spaces,
  // in the given order, and 9 is dropped as it is no weekday.
  it.each([
    [{ repeat_type: '7', frequency: '4', repeat_on: '2' }, 'Fortnightly', '2', 'Every 2 fortnights, Tuesday'],
    [
      { repeat_type: '7', frequency: '3', repeat_on: '3, 1,9' },
      'Weekly',
      '3',
      'Every 3 weeks, Wednesday, Monday',
    ],
    [{ repeat_type: '30', frequency: '1', repeat_on: '22' }, 'Monthly', '1', 'Monthly, 22nd'],
    [{ repeat_type: '30', frequency: '15', repeat_on: '11' }, 'Monthly', '15', 'Every 15 months, 11th'],
    [{ repeat_type: '365', frequency: '1', repeat_on: '' }, 'Yearly', '1', 'Yearly'],
    [{ repeat_type: '', frequency: '' }, undefined, '', ''],
  ])('reads the schedule from %o', (fields, name, frequency, text) => {
    const expense = new ExpenseModel(fields);
    // A copy must not be converted to fortnights again.
    for (const { repeatType, frequency: count, schedule } of [expense, new ExpenseModel(expense)])
      expect([repeatType?.name, count, schedule]).toEqual([name, frequency, text]);
  });

  // Today is 1 April in these cases. The 31st falls back to 30 April, 2 fortnights lead from 24
  // March to 21 April, and a series that ends before its next date gives "". A `next_date` that
  // was sent is used unchanged.
  it.each([
    [{ date: '2026-01-31', repeat_type: '30', repeat_on: '31' }, '2026-04-30'],
    [{ date: '2026-03-24', repeat_type: '7', frequency: '4', repeat_on: '2' }, '2026-04-21'],
    [{ date: '2026-05-01', repeat_type: '365' }, '2026-05-01'],
    [{ date: '2026-03-24', repeat_type: '7', repeat_on: '2', repeat_end: '2026-04-01' }, ''],
    [{ date: '2026-03-24', repeat_type: '1', next_date: '2026-04-09' }, '2026-04-09'],
    [{ date: '2026-03-24' }, ''],
  ])('calculates the next due date of %o', (fields, next) => {
    setClock('2026-04-01 09:00');
    expect(new ExpenseModel(fields).nextDate).toBe(next);
  });
});
