import { serviceCategories } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { omit, pick } from '../core/values.ts';
import { availableWorkouts, clientsByPlan } from './assigned-record.ts';
import { customExercises, libraryOf, withVideos } from './exercise-record.ts';
import type { OlderExercise, Plan } from './plan-record.ts';
import { programs } from './program-record.ts';

/**
 * Adds names, pictures and videos from the library to the exercises of older plans. Create this once per
 * list.
 */
function olderRows(context: Context): (exercise: OlderExercise) => object {
  const withVideo = withVideos(context);
  return function toRow(exercise: OlderExercise): object {
    const shared = libraryOf(context).find(exercise.id);
    return {
      ...withVideo(exercise),
      name: shared?.name ?? customExercises(context).find(exercise.id)?.name ?? exercise.name,
      image_url: shared?.image_url ?? null,
      sets: { ...exercise.sets, records: {} },
      sub_exercises: exercise.sub_exercises.map(toRow),
    };
  };
}

/** The fields of a plan without its exercises, which are requested separately. */
export function planFields(context: Context) {
  return (plan: Stored<Plan>) => ({
    ...omit(plan, 'items', 'exercises'),
    service_category_name: serviceCategories(context).find(plan.service_category_id)?.name ?? null,
  });
}

/** The rows of the business's library, with clients, programs and the exercises of older plans. */
export function planRows(context: Context): (plan: Stored<Plan>) => object {
  const [toFields, toExercise] = [planFields(context), olderRows(context)];
  const clientsOf = clientsByPlan(context, availableWorkouts(context));
  const programPlans = programs(context)
    .all()
    .map(({ program_name, weeks }) => ({
      program_name,
      plan_ids: new Set(weeks.flat().flatMap(({ plan_ids }) => plan_ids)),
    }));
  return (plan) => ({
    ...toFields(plan),
    ...(!plan.is_qz_workout && { exercises: plan.exercises.map(toExercise) }),
    assigned_clients: clientsOf(plan.id).map((client) => ({
      ...pick(client, 'id', 'first', 'last'),
      avatar_color: client.color,
    })),
    programs: programPlans
      .filter(({ plan_ids }) => plan_ids.has(plan.id))
      .map(({ program_name }) => program_name),
  });
}

export function exercisesOf(context: Context, plan: Plan): readonly object[] {
  return plan.is_qz_workout ? plan.items : plan.exercises.map(olderRows(context));
}
