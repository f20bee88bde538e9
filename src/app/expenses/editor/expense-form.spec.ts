/*
 * Checks the pure functions behind the expense form: how a record becomes a form, how date and
 * recurrence changes alter it, which errors it shows, and what is sent in the end. Most cases
 * start from a valid new expense and override a few fields, so a failure points at those fields.
 * The clock is fixed on the expense's own date, because the check of the end date compares it with
 * today.
 */
import { setClock } from '@core/records/clock';
import { ExpenseModel } from '../expense.model';
import { type ExpenseForm, formErrors, toForm, toSave, withDate, withRecurring } from './expense-form';

const SUNDAY = '2026-03-15';
/**
 * The third decimal is there to show rounding: 12.345 is entered and 12.35 is expected in what is
 * sent.
 */
const entered = { trainer_id: '3', category_id: '8', amount: 12.345 };
const expense = {
  date: SUNDAY,
  trainer_id: '3',
  category_id: '8',
  amount: 12.35,
  supplier: '',
  description: '',
};

describe('expense form', () => {
  beforeEach(() => setClock('2026-03-15 09:00'));
  afterEach(() => setClock());

  const newForm = (changes: Partial<ExpenseForm> = {}): ExpenseForm => ({
    ...toForm(new ExpenseModel({ date: SUNDAY })),
    ...entered,
    ...changes,
  });
  /** Repeats until the given day, or without an end if null. */
  const recurring = (end_date: string | null, form = newForm()) => withRecurring({ ...form, end_date }, true);
  // Fields without an error hold false or "", which are dropped here. The texts keep the order of
  // the keys in `formErrors`, so expected lists must follow it too.
  const errorsOf = (form: ExpenseForm) => Object.values(formErrors(form)).filter(Boolean);

  it('sends no schedule for a single expense', () => {
    expect(toSave(newForm())).toEqual(expense);
    expect(toSave({ ...newForm(), trainer_id: undefined })).toMatchObject({ trainer_id: null });
  });

  it.each<[Partial<ExpenseForm>, object]>([
    [{}, { repeatype: 'weekly', frequency: 1, repeat_days: [7], end_date: SUNDAY }],
    [{ repeat_days: [] }, { repeatype: 'weekly', frequency: 1, end_date: SUNDAY }],
    [
      { repeatype: 'fortnightly', frequency: 3 },
      { repeatype: 'weekly', frequency: 6, repeat_days: [7], end_date: SUNDAY },
    ],
    [{ repeatype: 'monthly' }, { repeatype: 'monthly', frequency: 1, repeat_on: '15', end_date: SUNDAY }],
    [
      { repeatype: 'yearly', end_date: null },
      { repeatype: 'yearly', frequency: 1 },
    ],
  ])('sends the schedule: %o', (changes, sent) => {
    // The changes come after `withRecurring`, which has already set `is_unlimited_expense` to
    // false because of the end date. The yearly case then clears `end_date` without touching that
    // flag. In the fortnightly case, a frequency of 3 is sent as 6 weeks.
    const form = { ...recurring(SUNDAY), ...changes };
    const always = { 'is-recurring': true, is_unlimited_expense: false };
    expect(toSave(form)).toEqual({ ...expense, ...always, ...sent });
  });

  it('repeats on the weekday or day of its date, by default without an end', () => {
    const form = recurring(null, withDate(newForm(), '2026-03-31'));
    // 31 March 2026 is a Tuesday, hence weekday "2".
    expect(form).toMatchObject({ repeat_days: ['2'], repeat_on: '31' });
    expect([errorsOf(form), toSave(form)]).toEqual([
      [],
      expect.objectContaining({ is_unlimited_expense: true }),
    ]);
    expect(toSave(form)).not.toHaveProperty('end_date');
  });

  it.each<[Partial<ExpenseForm>, string[]]>([
    [{}, []],
    [{ amount: 0 }, ['Please input expense amount']],
    [{ date: null, category_id: undefined }, ['Please input expense date', 'Please select expense category']],
    [{ end_date: '2026-03-14' }, ['Repeat until date must not be in the past']],
    [{ date: '2026-04-01' }, ['Repeat until date must not be before the expense date']],
    [{ end_date: null }, ['Please input recurring expense repeat until date']],
    [{ end_date: null, is_unlimited_expense: true }, []],
    [{ frequency: null }, ['Please input recurring expense frequency']],
    // A stored expense keeps its schedule, even one that has ended.
    [{ id: '5', end_date: '2026-03-14' }, []],
  ])('shows the errors of %o', (changes, texts) => {
    // Clearing `end_date` here leaves `is_unlimited_expense` false, which is why that case expects
    // an error unless the flag is set as well.
    expect(errorsOf({ ...recurring(SUNDAY), ...changes })).toEqual(texts);
  });

  it('keeps the schedule of a stored expense', () => {
    const stored = new ExpenseModel({
      ...expense,
      id: '5',
      repeat_type: '7',
      frequency: '2',
      repeat_on: '3',
    });
    // The new date is a Friday, yet the stored Wednesday must remain. Two weeks are read as one
    // fortnight and sent as weekly again, without a frequency or days.
    const form = withDate(toForm(stored), '2026-03-20');
    expect(form).toMatchObject({ repeatype: 'fortnightly', repeat_days: ['3'], is_unlimited_expense: true });
    expect(toSave(form)).toEqual({ ...expense, id: '5', date: '2026-03-20', repeatype: 'weekly' });
  });
});
