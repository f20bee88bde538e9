/*
 * Answers requests about the shared exercise library and about a business's own exercises and
 * videos. Reads take library or custom exercises and add the business's video link by exercise id.
 * Writes to custom exercises go through `customWrites`, which checks the category and clears the
 * videos of a removed exercise. The table at the end connects each request code to its handler.
 */
import { escapeText } from '../../src/app/core/records/markup.ts';
import { isUrlValid, searchTest } from '../../src/app/core/records/texts.ts';
import type { Area, Rights } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode, byName, newId, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { idOf, pageOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { bodyPartsOf, customExercises, exerciseVideos, libraryOf, withVideos } from './exercise-record.ts';
import type { SharedExercise } from './exercise-record.ts';
import { removeOwnExercise } from './own-exercises.ts';

/** Clients can read these too, for their workouts. */
const READ: Rights = { who: 'both', needs: [] };
const needs: readonly string[] = [];

/**
 * Keep `id` in this selection, because `withVideos` finds the link by it afterwards.
 */
const shown = (exercise: SharedExercise) => pick(exercise, 'id', 'name', 'image_url', 'category_id');

/**
 * Searches the library only. An empty category matches every exercise. Sorting comes before
 * paging, so that pages follow the names, and only the rows of the requested page are built.
 */
function requestedExercises(request: Fields, context: Context): unknown[] {
  const category = idOf(request['category_id']);
  const matchesSearch = searchTest(text(request['search']));
  const found = libraryOf(context)
    .where(({ name, category_id }) => (!category || category_id === category) && matchesSearch(name))
    .sort(byName);
  return pageOf(found, request).map(shown).map(withVideos(context));
}

/**
 * A custom exercise is looked up first, then the library. Custom exercises store `type` as text
 * and library ones as a list, so ['A', 'B'] becomes "A, B". The description is escaped because it
 * is returned as HTML.
 */
function detailsOf(request: Fields, context: Context): object {
  const id = request['id'];
  const exercise = customExercises(context).find(id) ?? libraryOf(context).get(id);
  const { type } = exercise;
  return {
    cat_name: bodyPartsOf(context).find(exercise.category_id)?.name ?? '',
    type: typeof type === 'string' ? type : type.join(', '),
    ...pick(exercise, 'equipment', 'level'),
    description: escapeText(exercise.description),
    custom_exercise_video_url: withVideos(context)(exercise).video_link,
  };
}

/**
 * Removes the old link before adding the new one, so that an exercise has at most one video per
 * business. An empty link only removes.
 */
function setVideo(request: Fields, context: Context, video_link: string): void {
  const id = request['exercise_id'];
  const exercise = customExercises(context).find(id) ?? libraryOf(context).get(id);
  removeVideo(context, exercise.id);
  if (video_link) exerciseVideos(context).add({ exercise_id: exercise.id, video_link });
}

function removeVideo(context: Context, exerciseId: string): void {
  const videos = exerciseVideos(context);
  for (const { id } of videos.where(({ exercise_id }) => exercise_id === exerciseId)) videos.remove(id);
}

/**
 * An absent category passes the check, but one that is given must be an existing body part.
 */
const customWrites = writesTo(customExercises, {
  values: ({ category_id }, context) => {
    if (category_id !== undefined && !bodyPartsOf(context).find(category_id))
      throw refuse('Please choose a category');
    return {};
  },
  saved: newId,
  removed: ({ id }, context) => removeVideo(context, id),
});

export const exerciseCodes: Area = {
  codes: {
    exercises: { needs, get: requestedExercises },
    exercise_details: { ...READ, get: detailsOf },
    custom_exercises: {
      needs,
      get: (request, context) =>
        pageOf(customExercises(context).all().sort(byName), request).map(withVideos(context)),
    },
    custom_exercise: {
      needs,
      set: customWrites.set,
      // The newer editor deletes its exercises with this code too.
      delete: (request, context) => {
        // Newer exercises are tried first. Only if none was removed does the same request go on to
        // the custom exercises.
        const isRemoved = removeOwnExercise(context, request['delete_id']);
        return isRemoved ? undefined : customWrites.delete(request, context);
      },
    },
    manage_exercise_video: {
      needs,
      set: byMode({
        edit: {
          needs,
          // The link is checked before anything is changed, so a refused one leaves the stored
          // video in place.
          run: (request, context) => {
            const link = text(request['video_link']);
            if (!isUrlValid(link)) throw refuse('Please enter a valid URL');
            setVideo(request, context, link);
          },
        },
        delete: { needs, run: (request, context) => setVideo(request, context, '') },
      }),
    },
    measurement_type: {
      needs,
      get: () => ({
        W: 'Weight',
        S: 'Speed',
        D: 'Distance',
        T: 'Time',
        RP: 'Rest Period',
        R: 'Reps',
        NA: 'Not Applicable (Skip)',
      }),
    },
    default_measurement_values: {
      needs,
      // Each row in `values` follows the order of `names`: "0 kg" is the weight, "10" the reps and
      // "1m 0s" the rest period.
      get: () => ({ all: { names: ['Weight', 'Reps', 'Rest Period'], values: [['0 kg', '10', '1m 0s']] } }),
    },
    exercise_categories: { needs, get: (_, context) => bodyPartsOf(context).all() },
  },
};
