/*
 * Stores the demo's workout plans and a few exercises of the business's own. The plans come from
 * one compact description, in which each column is a letter and each set a row of numbers. `newer`
 * and `older` turn its groups into the two shapes that the app can save, and `newerPlan` or
 * `olderPlan` makes the record.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { serviceCategories } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import { bodyPartsOf, customExercises, libraryOf, ownExercises } from '../workouts/exercise-record.ts';
import { plans } from '../workouts/plan-record.ts';
import { newerPlan, olderPlan } from '../workouts/plans.ts';
import { DEMO_PLANS, groupsOf, PLAN_CATEGORIES } from './plans.ts';
import type { DemoExercise } from './plans.ts';

/**
 * Column names by letter. The two formats name the same column differently, so 'k' is 'kg' here
 * and 'Weight' in the older one.
 */
const NEWER = { k: 'kg', r: 'Reps', p: 'REST (SEC)', t: 'Time (min:sec)', d: 'km', e: 'RPE (0-10)' };
const OLDER = { k: 'Weight', r: 'Reps', p: 'Rest Period', t: 'Time', d: 'Distance', e: 'Reps' };
/**
 * Has no entry for 't' and 'p', as `inWords` writes these as minutes and seconds.
 */
const UNITS = { k: ' kg', r: '', d: ' kilometres', e: '' };
type Column = keyof typeof NEWER;

/**
 * The id is null when the library has no exercise of that name, so the plan keeps the name alone.
 */
type Exercise = DemoExercise & { readonly id: string | null };

/**
 * One letter per column, in the order of the values in each set: 'kr' gives 'k' and 'r'.
 */
const columnsOf = ({ columns }: DemoExercise) => columns.split('') as Column[];

export function addWorkouts(context: Context): void {
  const categories = new Map(
    PLAN_CATEGORIES.map((name, index) => [
      name,
      serviceCategories(context).add({ service: ServiceConstants.WORKOUT, name, order: index + 1 }).id,
    ]),
  );
  // Finds exercises by exact name. If two share a name, the later one wins.
  const ids = new Map(
    libraryOf(context)
      .all()
      .map(({ name, id }) => [name, id]),
  );
  for (const plan of DEMO_PLANS) {
    const service_category_id = categories.get(plan.category);
    const groups = groupsOf(plan).map((group) =>
      group.map((exercise) => ({ ...exercise, id: ids.get(exercise.name) ?? null })),
    );
    // Spreading the array makes an object with the keys '0', '1' and so on, one per group. The
    // older format keeps the array.
    const newerOne = {
      service_category_id,
      qz_workout_name: plan.name,
      qz_start_notes: plan.start,
      qz_end_notes: plan.end,
      exercises: { ...groups.map(newer) },
    };
    const olderOne = { service_category_id, name: plan.name, exercises: groups.map(older) };
    plans(context).add(plan.isOlder ? olderPlan(olderOne, context) : newerPlan(newerOne, context));
  }
}

/**
 * A group of two or more is a superset, whatever mode its exercises have. The mode of an exercise
 * counts only when it stands alone.
 */
const newer = (group: readonly Exercise[]) =>
  group.map((exercise) => ({
    name: exercise.name,
    notes: exercise.note,
    mode: group.length > 1 ? 'superset' : exercise.mode,
    exercise_id: exercise.id,
    exercise_sets: exercise.sets.map((values) =>
      columnsOf(exercise).map((column, at) => ({ name: NEWER[column], value: values[at] })),
    ),
  }));

/**
 * Puts the first exercise of a group at the top level and the others under `sub_exercises`. An
 * empty group gives only an empty list.
 */
function older(group: readonly Exercise[]): Record<string, unknown> {
  const [lead, ...others] = group;
  // The first exercise decides for the whole group, and a circuit takes precedence over a
  // superset.
  const isCircuit = lead?.mode === 'circuit';
  const toExercise = (exercise: Exercise) => ({
    id: exercise.id,
    note: exercise.note,
    type: isCircuit ? 'Circuits/Rounds' : others.length ? 'Supersets' : 'Sets',
    exercises_count: isCircuit ? 4 : exercise.sets.length,
    sets: {
      names: columnsOf(exercise).map((column) => OLDER[column]),
      values: exercise.sets.map((values) =>
        columnsOf(exercise).map((column, at) => inWords(column, values[at] ?? 0)),
      ),
    },
  });
  return { ...(lead && toExercise(lead)), sub_exercises: others.map(toExercise) };
}

/**
 * Values become text with their units: 90 seconds is '1m 30s', 45 is '0m 45s', and 60 in the
 * weight column is '60 kg'.
 */
const inWords = (column: Column, value: number) =>
  column === 't' || column === 'p' ? `${Math.floor(value / 60)}m ${value % 60}s` : `${value}${UNITS[column]}`;

/** Adds exercises of the business's own. */
export function addExercises(context: Context): void {
  // An unknown body part gives null, so the exercise is still added, without a category.
  const partOf = (name: string) => bodyPartsOf(context).where((part) => part.name === name)[0]?.id ?? null;
  const own = { equipment: 'Band', level: 'Beginner', type: 'Strength' };
  customExercises(context).add({
    ...own,
    name: 'Banded hip hinge',
    category_id: partOf('Glutes'),
    description:
      'Put the band over your hips, step away from the anchor, and push your hips back against the pull.',
  });
  // `equipment` comes after the shared values, so it replaces 'Band'.
  customExercises(context).add({
    ...own,
    name: 'Wall sit with ball squeeze',
    category_id: partOf('Legs'),
    equipment: 'Ball',
    description: 'Sit against the wall and squeeze the ball between your knees for five breaths.',
  });
  ownExercises(context).add({
    name: 'Sled push, 20 metres, with a heavy load',
    qz_video_url: 'https://vimeo.com/824190362',
    description: 'Arms straight, hips low. Push hard for 20 metres, then walk back.',
    options: { qz_type_of_movement: ['Conditioning'], qz_primary_muscles: ['Quadriceps', 'Calves'] },
  });
}
