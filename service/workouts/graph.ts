import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { isSkipped, planCopies } from './plan-record.ts';
import { isTime, keysOf } from './workout-record.ts';
import type { WorkoutRecord } from './workout-record.ts';

/** One recorded value of a set. */
interface Point {
  readonly day: string;
  readonly set: number;
  readonly column: string;
  readonly value: number | string;
}

/** Older plans record times as minutes and seconds. */
const valueOf = (column: string, [value = '', seconds = '0']: readonly string[]) =>
  isTime(column) ? Number(value) * 60 + Number(seconds) : value;

const isDrawn = ({ column, value }: Point) =>
  value !== '' && !Number.isNaN(Number(value)) && !isSkipped(column);

/** The recorded values of each exercise in a plan. */
function valuesIn(context: Context, { copy_id, sets, older_sets }: WorkoutRecord, day: string) {
  const { items, exercises } = planCopies(context).get(copy_id);
  const newer = items.map(({ qz_exercise_record_id: id, name }) => ({
    // The prefix keeps the order: JavaScript puts numeric keys first.
    key: `item-${id}`,
    name,
    points: (sets[id] ?? []).flatMap((cells, set) =>
      cells.map((cell) => ({ day, set, column: cell.name, value: cell.value })),
    ),
  }));
  const older = keysOf(exercises).map(([key, { name }]) => ({
    key,
    name,
    points: (older_sets[key] ?? []).flatMap(({ values }, set) =>
      Object.entries(values).map(([column, parts]) => ({ day, set, column, value: valueOf(column, parts) })),
    ),
  }));
  return [...newer, ...older];
}

/**
 * The values of each exercise over time, with one line per set. Exercises are in the order of the latest
 * workout.
 */
export function graphOf(context: Context, latestFirst: readonly WorkoutRecord[]): object {
  const thisYear = dayOf(context.now).slice(0, 4);
  const exercises = latestFirst.flatMap((record) => {
    const day = format(dateOf(record.date), record.date.startsWith(thisYear) ? 'd MMM' : 'd MMM yyyy');
    return valuesIn(context, record, day);
  });
  return Object.fromEntries(
    [...Map.groupBy(exercises, ({ key }) => key)].flatMap(([key, times]) => {
      const points = times.toReversed().flatMap((time) => time.points.filter(isDrawn));
      return points.length ? [[key, { name: times[0]?.name, ...linesOf(points) }]] : [];
    }),
  );
}

function linesOf(points: readonly Point[]): object {
  const sorted = points.toSorted((a, b) => a.set - b.set);
  const columnOf = ({ column }: Point) => column;
  return {
    headers: [...new Set(sorted.map(columnOf))],
    sets: [...Map.groupBy(sorted, ({ set }) => `Set ${set + 1}`)].map(([hash, line]) => ({
      hash,
      values: Object.fromEntries(
        [...Map.groupBy(line, columnOf)].map(([column, days]) => [
          column,
          Object.fromEntries(days.map(({ day, value }) => [day, Number(value)])),
        ]),
      ),
    })),
  };
}
