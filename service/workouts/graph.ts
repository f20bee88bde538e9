import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { planCopies } from './plan-record.ts';
import type { Plan } from './plan-record.ts';
import { isTime, keysOf } from './workout-record.ts';
import type { WorkoutRecord } from './workout-record.ts';

/** The values of one set by their columns. */
type SetValues = readonly (readonly [column: string, value: number | string])[];

/** What was done of one exercise. */
interface Done {
  readonly key: string;
  readonly name: string;
  readonly sets: readonly SetValues[];
}

/** An exercise over all its days: a line for each set, with its columns, and there a value for each day. */
interface Drawn {
  readonly name: string;
  readonly lines: Map<number, Map<string, Map<string, number>>>;
  /** Which of the records was the last to have it. */
  readonly last: number;
}

/** Times of older plans are minutes and seconds. */
const valueOf = (column: string, [value = '', seconds = '0']: readonly string[]) =>
  isTime(column) ? Number(value) * 60 + Number(seconds) : value;

const doneIn = ({ items, exercises }: Plan, { sets, older_sets }: WorkoutRecord): readonly Done[] => [
  ...items.map(({ qz_exercise_record_id: id, name }) => ({
    // A key that is a number would come first, wherever the exercise stands.
    key: `item-${id}`,
    name,
    sets: (sets[id] ?? []).map((cells) => cells.map((cell) => [cell.name, cell.value] as const)),
  })),
  ...keysOf(exercises).map(([key, { name }]) => ({
    key,
    name,
    sets: (older_sets[key] ?? []).map(({ values }) =>
      Object.entries(values).map(([column, parts]) => [column, valueOf(column, parts)] as const),
    ),
  })),
];

const isDrawn = ([column, value]: SetValues[number]) =>
  value !== '' && !Number.isNaN(Number(value)) && !/^not applicable/i.test(column);

/** How the values of a plan's exercises have gone, with a line for each set. The exercises stand as they were done last. */
export function graphOf(context: Context, latestFirst: readonly WorkoutRecord[]): object {
  const thisYear = dayOf(context.now).slice(0, 4);
  const drawn = new Map<string, Drawn>();
  latestFirst.toReversed().forEach((record, last) => {
    const day = format(dateOf(record.date), record.date.startsWith(thisYear) ? 'd MMM' : 'd MMM yyyy');
    for (const { key, name, sets } of doneIn(planCopies(context).get(record.copy_id), record)) {
      const lines: Drawn['lines'] = drawn.get(key)?.lines ?? new Map();
      sets.forEach((cells, set) => {
        for (const [column, value] of cells.filter(isDrawn)) {
          const line = within(lines, set, () => new Map<string, Map<string, number>>());
          within(line, column, () => new Map<string, number>()).set(day, Number(value));
        }
      });
      // To the end, so that it stands among those of its last record.
      drawn.delete(key);
      drawn.set(key, { name, lines, last });
    }
  });
  return Object.fromEntries(
    [...drawn]
      .filter(([, { lines }]) => lines.size)
      .sort(([, one], [, other]) => other.last - one.last)
      .map(([key, exercise]) => [key, toRow(exercise)]),
  );
}

function within<K, V>(map: Map<K, V>, key: K, make: () => V): V {
  const found = map.get(key) ?? make();
  map.set(key, found);
  return found;
}

function toRow({ name, lines }: Drawn): object {
  const inOrder = [...lines].sort(([one], [other]) => one - other);
  return {
    name,
    headers: [...new Set(inOrder.flatMap(([, columns]) => [...columns.keys()]))],
    sets: inOrder.map(([set, columns]) => ({
      hash: `Set ${set + 1}`,
      values: Object.fromEntries([...columns].map(([column, days]) => [column, Object.fromEntries(days)])),
    })),
  };
}
