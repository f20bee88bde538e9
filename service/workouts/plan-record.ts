import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';

/** One value of a set. What a set leaves out is "". */
export interface SetValue {
  readonly name: string;
  readonly value: number | string;
}

/** An exercise of a newer plan. Those of one group are done in turn. */
export interface PlanItem {
  /** The item's own id, by which it is known when it is done. */
  readonly qz_exercise_record_id: string;
  /** Its group, from 1, and its place there, from 0. */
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

/** Also those that are done in turn with another one. */
export const allOf = (exercises: readonly OlderExercise[]): readonly OlderExercise[] =>
  exercises.flatMap((exercise) => [exercise, ...exercise.sub_exercises]);

export interface Plan {
  readonly name: string;
  readonly is_qz_workout: 0 | 1;
  /** "" for none. */
  readonly service_category_id: string;
  readonly qz_start_notes: string;
  readonly qz_end_notes: string;
  /** What a newer plan consists of, and what an older one. */
  readonly items: readonly PlanItem[];
  readonly exercises: readonly OlderExercise[];
  /** Of a copy: it was changed for one client alone. */
  readonly is_adapted?: 1;
}

/** A plan of the business's library. */
export interface LibraryPlan extends Plan {
  /** The copy for those who get it as it is now. A change takes it away. */
  readonly copy_id?: string | null;
}

export const EMPTY_PLAN = {
  service_category_id: '',
  qz_start_notes: '',
  qz_end_notes: '',
  items: [],
  exercises: [],
};

/** The business's workout plans. */
export const plans = (context: Context): Collection<LibraryPlan> => context.collection('workout_plan');

/** Plans were once no more than a name. */
export const whole = (plan: Stored<LibraryPlan>): Stored<Plan> => omit({ ...EMPTY_PLAN, ...plan }, 'copy_id');

/**
 * The plans as clients and events have them. Who has got a plan keeps it as it was, whatever becomes of the library's. All who
 * have the same share a copy, so it is never changed: who gets a change gets another one.
 */
export const planCopies = (context: Context): Collection<Plan> => context.collection('workout_copy');

/** The plan as it is now, for somebody to have. */
export function copyOf(context: Context, planId: unknown): string {
  const plan = plans(context).get(planId);
  if (plan.copy_id) return plan.copy_id;
  const copy_id = planCopies(context).add(omit(whole(plan), 'id')).id;
  plans(context).change(plan.id, { copy_id });
  return copy_id;
}

/** The exercises of a newer plan, by what is done in turn. */
export const groupsOf = (items: readonly PlanItem[]): readonly (readonly PlanItem[])[] => [
  ...Map.groupBy(items, ({ batch_id }) => String(batch_id)).values(),
];
