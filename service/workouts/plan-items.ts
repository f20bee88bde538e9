/*
 * Turns the exercises of a submitted plan into the form in which they are stored, through
 * `itemsIn` for newer plans and `exercisesIn` for older ones. Both check the size of each list as
 * they read it and then the totals, and they refuse by throwing, so a caller never gets half a
 * plan. Both also take the plan's earlier exercises: newer plans reuse their record ids, and older
 * plans fall back on them for exercises that can no longer be found.
 */
import { isDeepStrictEqual } from 'node:util';
import { ExerciseConstants } from '../../src/app/workouts/exercise.constants.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, fieldsOf, idOf, longText, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { customExercises, libraryOf, ownExercises } from './exercise-record.ts';
import { allOf } from './plan-record.ts';
import type { OlderExercise, PlanItem, SetValue } from './plan-record.ts';

/** Far more than any real plan needs. */
const MAX = { exercises: 500, sets: 100, allSets: 2000, columns: 20 } as const;

/**
 * Modes and types outside these lists aren't refused: they become "single" and `Sets`.
 */
const MODES = ['single', 'superset', 'circuit'];
const TYPES: readonly string[] = Object.values(ExerciseConstants.EXERCISE_TYPE);

/** Reads a list and rejects it if it has more than `most` items. */
export function listOf(value: unknown, most: number, what: string): readonly unknown[] {
  // Anything but a list counts as empty. Exactly `most` items are still accepted.
  const list = Array.isArray(value) ? (value as readonly unknown[]) : [];
  if (list.length > most) throw refuse(`Please use at most ${most} ${what}.`);
  return list;
}

const columnsIn = (value: unknown) => listOf(value, MAX.columns, 'values in a set');

/** The sets of a newer plan or its record, each a list of values. */
export const setsIn = (value: unknown): readonly (readonly SetValue[])[] =>
  listOf(value, MAX.sets, 'sets').map((cells) =>
    columnsIn(cells)
      .map(fieldsOf)
      .map(({ name, value }) => ({ name: text(name), value: valueIn(text(name), value) })),
  );

/**
 * The limits per list alone would allow 500 exercises with 100 sets each, or 50,000 sets, so the
 * total is checked separately.
 */
const checkSets = (sets: readonly unknown[]) => listOf(sets, MAX.allSets, 'sets in a workout');

/**
 * An empty cell stays "" and isn't stored as 0. `Number('')` is 0, so it passes the RPE check, as
 * does 10 itself.
 */
function valueIn(column: string, entered: unknown): number | '' {
  const value = text(entered) === '' ? '' : numberOf(entered);
  if (column === 'RPE (0-10)' && Number(value) > 10) throw refuse('Please enter an RPE from 0 to 10.');
  return value;
}

const exerciseExists = (context: Context, id: string) =>
  [libraryOf, customExercises, ownExercises].some((exercises) => exercises(context).find(id));

/**
 * The exercises of a newer plan, by group. Those already in `before` keep their id, as they may have been
 * recorded.
 */
export function itemsIn(value: unknown, context: Context, before: readonly PlanItem[] = []): PlanItem[] {
  // Groups are sorted by number, as text order would put "10" before "2". Empty groups are removed
  // before numbering, so the keys 1, 2 and 10 become the batches 1, 2 and 3.
  const groups = Object.entries(fieldsOf(value))
    .sort(([a], [b]) => Number(a) - Number(b))
    .map(([, items]) => listOf(items, MAX.exercises, 'exercises').map(fieldsOf))
    .filter(({ length }) => length);
  // Each group was only checked by itself: two groups of 300 pass above and are refused here.
  listOf(groups.flat(), MAX.exercises, 'exercises');
  const read = groups.flatMap((items, group) =>
    items.map((item, position) => {
      // An `exercise_id` that isn't found becomes null further down, and the exercise is kept
      // under its name.
      const [name, mode, exerciseId] = [text(item['name']), text(item['mode']), idOf(item['exercise_id'])];
      if (!name) throw refuse('Please enter names for all exercises');
      return {
        batch_id: group + 1,
        superset_id: position,
        mode: MODES.includes(mode) ? mode : 'single',
        name,
        notes: longText(item['notes']),
        exercise_id: exerciseId && exerciseExists(context, exerciseId) ? exerciseId : null,
        exercise_sets: setsIn(item['exercise_sets']),
      };
    }),
  );
  checkSets(read.flatMap(({ exercise_sets }) => exercise_sets));
  // A copy, as `takeId` removes each match from it. That way no earlier id is given to two
  // exercises. The check for -1 matters, since `splice(-1, 1)` would take the last item.
  const earlier = [...before];
  const takeId = (isMatch: (item: PlanItem) => boolean) => {
    const index = earlier.findIndex(isMatch);
    return index < 0 ? undefined : earlier.splice(index, 1)[0]?.qz_exercise_record_id;
  };
  // An exercise may occur twice, such as to warm up. Those with unchanged sets are matched first.
  const unchanged = read.map(({ name, exercise_sets }) =>
    takeId((item) => item.name === name && isDeepStrictEqual(item.exercise_sets, exercise_sets)),
  );
  // Exercises with changed sets are matched by name here, once all the unchanged ones have taken
  // their ids. Those still without a match get a new id.
  return read.map((item, index) => ({
    qz_exercise_record_id:
      unchanged[index] ?? takeId(({ name }) => name === item.name) ?? context.service.store.nextId(),
    ...item,
  }));
}

/** The exercises of an older plan. Those in `before` may have been deleted from the library since. */
export function exercisesIn(
  value: unknown,
  context: Context,
  before: readonly OlderExercise[] = [],
): OlderExercise[] {
  // Includes earlier sub-exercises, so an exercise can move into or out of a superset after it was
  // deleted from the library.
  const earlier = new Map(allOf(before).map((exercise) => [exercise.id, exercise]));
  const read = (exercise: Fields, others: readonly OlderExercise[]): OlderExercise => {
    const id = text(exercise['id']);
    // The current name is preferred, and the earlier exercise is used only if both collections
    // lack the id.
    const found = libraryOf(context).find(id) ?? customExercises(context).find(id) ?? earlier.get(id);
    if (!found) throw refuse('One of the exercises no longer exists.');
    const { names, values } = fieldsOf(exercise['sets']);
    const type = text(exercise['type']);
    return {
      id,
      name: found.name,
      note: longText(exercise['note']),
      type: TYPES.includes(type) ? type : ExerciseConstants.EXERCISE_TYPE.Sets,
      exercises_count: Math.min(countOf(exercise['exercises_count'], 1), MAX.sets),
      sets: {
        names: columnsIn(names).map(text),
        values: listOf(values, MAX.sets, 'sets').map((cells) => columnsIn(cells).map(text)),
      },
      sub_exercises: others,
    };
  };
  // Sub-exercises are read with an empty list of their own, so nesting ends after one level.
  const listed = (exercises: unknown) => listOf(exercises, MAX.exercises, 'exercises').map(fieldsOf);
  const exercises = listed(value).map((exercise) =>
    read(
      exercise,
      listed(exercise['sub_exercises']).map((sub) => read(sub, [])),
    ),
  );
  // Counts sub-exercises too, which the check on each separate list can't do.
  const all = allOf(exercises);
  listOf(all, MAX.exercises, 'exercises');
  checkSets(all.flatMap(({ sets }) => sets.values));
  return exercises;
}
