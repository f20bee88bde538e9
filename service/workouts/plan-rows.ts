import { serviceCategories } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { customExercises, exerciseVideos, libraryOf } from './exercise-record.ts';
import { whole } from './plan-record.ts';
import type { OlderExercise, Plan } from './plan-record.ts';

/** The exercises of older plans with what the library shows of them; made once for a whole list. */
function olderRows(context: Context): (exercise: OlderExercise) => object {
  const links = new Map(
    exerciseVideos(context)
      .all()
      .map((video) => [video.exercise_id, video.video_link]),
  );
  return function toRow(exercise: OlderExercise): object {
    const shared = libraryOf(context).find(exercise.id);
    return {
      ...exercise,
      name: shared?.name ?? customExercises(context).find(exercise.id)?.name ?? exercise.name,
      image_url: shared?.image_url ?? null,
      video_link: links.get(exercise.id) ?? null,
      sets: { ...exercise.sets, records: {} },
      sub_exercises: exercise.sub_exercises.map(toRow),
    };
  };
}

/** Turns plans into what lists show. Of a newer one the exercises are asked for by themselves. */
export function planRows(context: Context): (plan: Stored<Plan>) => object {
  const toRow = olderRows(context);
  return (plan) => {
    const { exercises, ...shown } = omit(whole(plan), 'items');
    return {
      ...shown,
      service_category_name: serviceCategories(context).find(shown.service_category_id)?.name ?? null,
      ...(!shown.is_qz_workout && { exercises: exercises.map(toRow) }),
      assigned_clients: [],
    };
  };
}

export function exercisesOf(context: Context, plan: Stored<Plan>): readonly object[] {
  const { is_qz_workout, items, exercises } = whole(plan);
  return is_qz_workout ? items : exercises.map(olderRows(context));
}
