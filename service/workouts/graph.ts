import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { groupBy } from '../core/values.ts';
import { planCopies } from './plan-record.ts';
import { isTime, keysOf } from './workout-record.ts';
import type { WorkoutRecord } from './workout-record.ts';

/** One value of one set, on its day. */
interface Point {
  readonly exercise: string;
  readonly name: string;
  readonly set: number;
  readonly column: string;
  readonly day: string;
  readonly value: number | string;
}

/** Times of older plans are minutes and seconds. */
const valueOf = (column: string, [value = '', seconds = '0']: readonly string[]) =>
  isTime(column) ? Number(value) * 60 + Number(seconds) : value;

function pointsOf(context: Context, record: WorkoutRecord): Point[] {
  const { items, exercises } = planCopies(context).get(record.copy_id);
  const isThisYear = record.date.startsWith(dayOf(context.now).slice(0, 4));
  const day = format(dateOf(record.date), isThisYear ? 'd MMM' : 'd MMM yyyy');
  const newer = items.flatMap(({ qz_exercise_record_id: id, name }) =>
    (record.sets[id] ?? []).flatMap((cells, set) =>
      // A key that is a number would come first, wherever the exercise stands.
      cells.map((cell) => ({ exercise: `item-${id}`, name, set, column: cell.name, day, value: cell.value })),
    ),
  );
  const older = keysOf(exercises).flatMap(([exercise, { name }]) =>
    (record.older_sets[exercise] ?? []).flatMap(({ values }, set) =>
      Object.entries(values).map(([column, parts]) => ({
        ...{ exercise, name, set, column, day },
        value: valueOf(column, parts),
      })),
    ),
  );
  return [...newer, ...older].filter(
    ({ column, value }) => value !== '' && !Number.isNaN(Number(value)) && !/^not applicable/i.test(column),
  );
}

/** How the values of a plan's exercises have gone, with a line for each set. The exercises stand as they were done last. */
export function graphOf(context: Context, latestFirst: readonly WorkoutRecord[]): object {
  const byRecord = latestFirst.map((record) => pointsOf(context, record));
  const names = new Map(
    byRecord
      .flat()
      .toReversed()
      .map(({ exercise, name }) => [exercise, name]),
  );
  const points = groupBy(byRecord.toReversed().flat(), ({ exercise }) => exercise);
  const inOrder = new Set(byRecord.flat().map(({ exercise }) => exercise));
  return Object.fromEntries(
    [...inOrder].map((exercise) => {
      const its = points.get(exercise) ?? [];
      return [exercise, { name: names.get(exercise), ...linesOf(its) }];
    }),
  );
}

function linesOf(points: readonly Point[]) {
  const headers = [...new Set(points.map(({ column }) => column))];
  const sets = [...groupBy(points, ({ set }) => String(set))].sort(
    ([one], [other]) => Number(one) - Number(other),
  );
  return {
    headers,
    sets: sets.map(([set, its]) => ({
      hash: `Set ${Number(set) + 1}`,
      values: Object.fromEntries(
        headers.map((header) => [
          header,
          Object.fromEntries(
            its.filter(({ column }) => column === header).map(({ day, value }) => [day, Number(value)]),
          ),
        ]),
      ),
    })),
  };
}
