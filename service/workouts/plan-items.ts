import { ExerciseConstants } from '../../src/app/workouts/exercise.constants.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, fieldsOf, idOf, longText, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { customExercises, libraryOf, ownExercises } from './exercise-record.ts';
import { allOf } from './plan-record.ts';
import type { OlderExercise, PlanItem, SetValue } from './plan-record.ts';

/** Far more than anybody trains by. */
const MOST = { exercises: 500, sets: 100, allSets: 2000, columns: 20 } as const;

const MODES = ['single', 'superset', 'circuit'];
const TYPES: readonly string[] = Object.values(ExerciseConstants.EXERCISE_TYPE);

/** A list that is no longer than anybody needs. */
export function listOf(value: unknown, most: number, what: string): readonly unknown[] {
  const list = Array.isArray(value) ? (value as readonly unknown[]) : [];
  if (list.length > most) throw refuse(`Please use at most ${most} ${what}.`);
  return list;
}

const columnsIn = (value: unknown) => listOf(value, MOST.columns, 'values in a set');

/** The sets of a newer plan or of its record, a list of values each. */
export const setsIn = (value: unknown): readonly (readonly SetValue[])[] =>
  listOf(value, MOST.sets, 'sets').map((cells) =>
    columnsIn(cells)
      .map(fieldsOf)
      .map(({ name, value }) => ({ name: text(name), value: valueIn(text(name), value) })),
  );

const checkSets = (sets: readonly unknown[]) => listOf(sets, MOST.allSets, 'sets in a workout');

function valueIn(column: string, entered: unknown): number | '' {
  const value = text(entered) === '' ? '' : numberOf(entered);
  if (column === 'RPE (0-10)' && Number(value) > 10) throw refuse('Please enter an RPE from 0 to 10.');
  return value;
}

const isKnown = (context: Context, id: string) =>
  [libraryOf, customExercises, ownExercises].some((exercises) => exercises(context).find(id));

/**
 * What a newer plan consists of, by group. An exercise that was there `before` keeps its own id, as it may have been done
 * already.
 */
export function itemsIn(value: unknown, context: Context, before: readonly PlanItem[] = []): PlanItem[] {
  const groups = Object.entries(fieldsOf(value))
    .sort(([one], [other]) => Number(one) - Number(other))
    .map(([, items]) => listOf(items, MOST.exercises, 'exercises').map(fieldsOf))
    .filter(({ length }) => length);
  listOf(groups.flat(), MOST.exercises, 'exercises');
  const earlier = Map.groupBy(before, ({ name }) => name);
  const read = groups.flatMap((items, group) =>
    items.map((item, place) => {
      const [name, mode, exerciseId] = [text(item['name']), text(item['mode']), idOf(item['exercise_id'])];
      if (!name) throw refuse('Please enter names for all exercises');
      return {
        qz_exercise_record_id:
          earlier.get(name)?.shift()?.qz_exercise_record_id ?? context.service.store.nextId(),
        batch_id: group + 1,
        superset_id: place,
        mode: MODES.includes(mode) ? mode : 'single',
        name,
        notes: longText(item['notes']),
        exercise_id: exerciseId && isKnown(context, exerciseId) ? exerciseId : null,
        exercise_sets: setsIn(item['exercise_sets']),
      };
    }),
  );
  checkSets(read.flatMap(({ exercise_sets }) => exercise_sets));
  return read;
}

/** What an older plan consists of. One that `before` had may have left the library since. */
export function exercisesIn(
  value: unknown,
  context: Context,
  before: readonly OlderExercise[] = [],
): OlderExercise[] {
  const earlier = new Map(allOf(before).map((one) => [one.id, one]));
  const read = (exercise: Fields, others: readonly OlderExercise[]): OlderExercise => {
    const id = text(exercise['id']);
    const found = libraryOf(context).find(id) ?? customExercises(context).find(id) ?? earlier.get(id);
    if (!found) throw refuse('One of the exercises no longer exists.');
    const { names, values } = fieldsOf(exercise['sets']);
    const type = text(exercise['type']);
    return {
      id,
      name: found.name,
      note: longText(exercise['note']),
      type: TYPES.includes(type) ? type : ExerciseConstants.EXERCISE_TYPE.Sets,
      exercises_count: Math.min(countOf(exercise['exercises_count'], 1), MOST.sets),
      sets: {
        names: columnsIn(names).map(text),
        values: listOf(values, MOST.sets, 'sets').map((cells) => columnsIn(cells).map(text)),
      },
      sub_exercises: others,
    };
  };
  const listed = (exercises: unknown) => listOf(exercises, MOST.exercises, 'exercises').map(fieldsOf);
  const exercises = listed(value).map((exercise) =>
    read(
      exercise,
      listed(exercise['sub_exercises']).map((other) => read(other, [])),
    ),
  );
  const all = allOf(exercises);
  listOf(all, MOST.exercises, 'exercises');
  checkSets(all.flatMap(({ sets }) => sets.values));
  return exercises;
}
