/*
 * Records about a year of costs, as single expenses and as four repeating series. addExpenses
 * creates the categories first, because costOf looks up their ids by name for both kinds. Single
 * costs are dated back from now, while the series are laid over shared defaults and passed to
 * startSeries.
 */
import { addMonths, subDays, subMonths } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { expenseCategories } from '../expenses/categories.ts';
import { addExpense } from '../expenses/expense-record.ts';
import type { Cost } from '../expenses/expense-record.ts';
import { startSeries } from '../expenses/repeating.ts';

/** Days ago, category, amount, payee, description, and the index of the trainer, the owner being 0. */
const SINGLE: readonly [number, string, number, string, string, number?][] = [
  [3, 'Equipment', 1180, 'Ironworks Supply', 'Two kettlebell racks for the main hall', 0],
  [9, 'Travel', 18.4, '', 'Train to Riverside Park', 1],
  [17, 'Education', 240, 'Coaching Institute', 'Mobility course, part 2', 1],
  [26, 'Equipment', 75.9, 'Ironworks Supply', 'Resistance bands', 0],
  [48, 'Marketing', 130, 'Paper & Press', 'Flyers for the open day'],
  [63, 'Education', 240, 'Coaching Institute', 'Mobility course, part 1', 1],
  [88, 'Travel', 46.2, '', 'Fuel for the beach sessions', 0],
  [121, 'Equipment', 349, 'Ironworks Supply', 'Rowing machine service'],
  [160, 'Marketing', 89.5, 'Paper & Press', 'New sign for the door'],
  [204, 'Education', 95, 'First Aid Centre', 'First aid certificate renewal', 0],
  [251, 'Equipment', 612.75, 'Ironworks Supply', 'Mats and foam rollers'],
  [330, 'Travel', 212, '', 'Two days at the coaching conference', 0],
];

const { MONTHLY_TYPE, WEEKLY_TYPE, YEARLY_TYPE } = RepeatTypes;

/** Adds a year of expenses, including recurring ones. */
export function addExpenses(context: Context): void {
  const trainers = context.trainers.all();
  // Adding the categories and collecting their ids happen in one step. A name used in a cost but
  // absent from this list would get an empty category_id.
  const ids = new Map(
    ['Cleaning', 'Education', 'Equipment', 'Insurance', 'Marketing', 'Rent', 'Software', 'Travel'].map(
      (name) => [name, expenseCategories(context).add({ name }).id],
    ),
  );
  // The index is compared with undefined because 0 is valid and means the owner. No index, or one
  // without a trainer, gives null.
  const costOf = (name: string, amount: number, supplier: string, text: string, by?: number): Cost => ({
    category_id: ids.get(name) ?? '',
    trainer_id: (by !== undefined && trainers[by]?.id) || null,
    amount,
    supplier,
    description: text,
  });
  for (const [ago, name, amount, supplier, text, by] of SINGLE)
    addExpense(context, costOf(name, amount, supplier, text, by), dayOf(subDays(context.now, ago)));

  // Keeps only year and month, so that the series start on a fixed day: if now is 20 May 2024,
  // month is 2023-05 and start is 2023-05-01.
  const month = dayOf(subMonths(context.now, 12)).slice(0, 7);
  const start = `${month}-01`;
  const repeat = { start, frequency: 1, repeat_on: '', repeat_end: null };
  const rent = costOf('Rent', 850, 'Harbour Property', 'Studio 2', 0);
  const insurance = costOf('Insurance', 64, 'Northern Mutual', 'Public liability', 0);
  const cleaning = costOf('Cleaning', 96, 'Bright & Co', '');
  const software = costOf('Software', 129, 'Ledgerline', 'Bookkeeping');
  // Named like the field so that it can be put straight into the insurance series. The other three
  // keep the null from repeat.
  const repeat_end = dayOf(addMonths(context.now, 18));
  // Each series is spread after the defaults and so wins over them. The weekly one repeats on the
  // weekday of its own start day, whichever that is in the given year.
  for (const series of [
    { ...rent, repeat_type: MONTHLY_TYPE, repeat_on: '1' },
    { ...insurance, repeat_type: MONTHLY_TYPE, repeat_on: '15', start: `${month}-15`, repeat_end },
    { ...cleaning, repeat_type: WEEKLY_TYPE, repeat_on: String(weekdayOf(start)), frequency: 2 },
    { ...software, repeat_type: YEARLY_TYPE },
  ])
    startSeries(context, { ...repeat, ...series });
}
