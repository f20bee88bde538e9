import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';

/** One value of a set; "" if left empty. */
export interface SetValue {
  readonly name: string;
  readonly value: number | string;
}

/** Whether a column is "Not applicable (skip)", which older plans write in capitals. */
export const isSkipped = (column: string): boolean => /^not applicable/i.test(column);

/** An exercise of a newer plan. Those in one group form a superset. */
export interface PlanItem {
  /** The id by which records refer to this exercise. */
  readonly qz_exercise_record_id: string;
  /** The group, from 1, and the position in it, from 0. */
  readonly batch_id: number;
  readonly superset_id: number;
  readonly mode: string;
  readonly name: string;
  readonly notes: string;
  readonly exercise_id: string | null;
  readonly exercise_sets: readonly (readonly SetValue[])[];
}

/** An exercise of an older plan, whose sets are a table of texts such as "12 kg". */
export interface OlderExercise {
  readonly id: string;
  readonly name: string;
  readonly note: string;
  readonly type: string;
  readonly exercises_count: number;
  readonly sets: { readonly names: readonly string[]; readonly values: readonly (readonly string[])[] };
  readonly sub_exercises: readonly OlderExercise[];
}

/** Includes the exercises inside supersets. */
export const allOf = (exercises: readonly OlderExercise[]): readonly OlderExercise[] =>
  exercises.flatMap((exercise) => [exercise, ...exercise.sub_exercises]);

export interface Plan {
  readonly name: string;
  readonly is_qz_workout: 0 | 1;
  /** "" for none. */
  readonly service_category_id: string;
  readonly qz_start_notes: string;
  readonly qz_end_notes: string;
  /** The exercises of newer plans are in `items`, those of older plans in `exercises`. */
  readonly items: readonly PlanItem[];
  readonly exercises: readonly OlderExercise[];
  /** Set on a copy that was changed for one client. */
  readonly is_adapted?: 1;
}

export interface LibraryPlan extends Plan {
  /** The copy shared by everyone who gets the current version. Null after each change. */
  readonly copy_id?: string | null;
}

export const EMPTY_PLAN = {
  service_category_id: '',
  qz_start_notes: '',
  qz_end_notes: '',
  items: [],
  exercises: [],
};

export const plans = (context: Context): Collection<LibraryPlan> => context.collection('workout_plan');

/** Plans from early versions have only a name. */
export const withDefaults = (plan: Stored<LibraryPlan>): Stored<Plan> =>
  omit({ ...EMPTY_PLAN, ...plan }, 'copy_id');

/**
 * The versions of plans that clients and events have. Editing the library's plan doesn't change them. A copy
 * is shared by everyone with the same version, so it is never modified: a change creates a new one.
 */
export const planCopies = (context: Context): Collection<Plan> => context.collection('workout_copy');

/** Returns the id of a copy of the current version. */
export function copyOf(context: Context, planId: unknown): string {
  const plan = plans(context).get(planId);
  if (plan.copy_id) return plan.copy_id;
  const copy_id = planCopies(context).add(omit(withDefaults(plan), 'id')).id;
  plans(context).change(plan.id, { copy_id });
  return copy_id;
}

export const groupsOf = (items: readonly PlanItem[]): readonly (readonly PlanItem[])[] => [
  ...Map.groupBy(items, ({ batch_id }) => String(batch_id)).values(),
];
