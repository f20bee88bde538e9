/*
 * Reads and saves the exercises that workouts are built from. Own, custom and library exercises
 * come from three collections, and each is turned into the same row shape, so one list and one
 * filter can serve them. The option lists in `exerciseOptions` drive both directions: they decide
 * which fields a row gets and which choices a saved exercise may keep. Saving goes through
 * `valuesOf`, which refuses incomplete input before anything is stored.
 */
import { searchTest } from '../../src/app/core/records/texts.ts';
import { isVideoAddress } from '../../src/app/workouts/library/video-address.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byName, newId, requiredName, writesTo } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, idOf, longText, pageOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { upcomingWorkouts } from './assigned-record.ts';
import { exerciseOptions } from './exercise-library.ts';
import { customExercises, libraryOf, ownExercises, withVideos } from './exercise-record.ts';
import type { OwnExercise, SharedExercise } from './exercise-record.ts';
import { allOf, planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan } from './plan-record.ts';

const OPTIONAL_FIELDS = {
  Type: 'qz_type_of_movement',
  'Primary Muscles': 'qz_primary_muscles',
  Patterns: 'qz_movement_patterns',
  Planes: 'qz_plan_movements',
} as const;

const SET_OPTIONS = [
  ...['kg', 'lbs', 'kph', 'mph', 'Reps', 'REST (SEC)', 'Time (min:sec)', 'RPE (0-10)'],
  'Not applicable (skip)',
] as const;

/**
 * Pairs of a field name and its permitted options, shared by `asJson` for output and `valuesOf`
 * for input.
 */
const fields = Object.entries(exerciseOptions);

/**
 * Writes each option list as JSON text, with "[]" for a missing one, so that a row has every
 * field. The category filter in `requestedExercises` searches this text and relies on its quotes.
 */
const asJson = (options: OwnExercise['options']) =>
  Object.fromEntries(fields.map(([field]) => [field, JSON.stringify(options[field] ?? [])]));

/**
 * `options` is taken out of the spread, so its lists appear as top-level fields instead of a
 * nested object.
 */
const ownRow = ({ options, ...exercise }: Stored<OwnExercise>) => ({
  ...exercise,
  is_qz_exercise: 1,
  is_custom_exercise: 1,
  ...asJson(options),
});

/**
 * Puts the library's type, muscles, patterns and planes under the field names that own exercises
 * use. Callers then pass the row through `withVideos`.
 */
const sharedRow = (exercise: SharedExercise) => ({
  ...pick(exercise, 'id', 'name', 'image_url', 'description'),
  qz_video_url: '',
  is_qz_exercise: 1,
  is_custom_exercise: 0,
  ...asJson({
    qz_type_of_movement: exercise.type,
    qz_primary_muscles: exercise.muscles,
    qz_movement_patterns: exercise.patterns,
    qz_plan_movements: exercise.planes,
  }),
});

/**
 * The plans that use an exercise, for the business: those in its library, and those that only clients still
 * have.
 */
function usesOf(id: string, context: Context): object {
  // The result names clients, so a client gets an empty object, which adds nothing when spread
  // into a row.
  if (context.isClient) return {};
  const hasExercise = ({ items, exercises }: Plan) =>
    items.some(({ exercise_id }) => exercise_id === id) ||
    allOf(exercises).some((exercise) => exercise.id === id);
  const libraryPlans = plans(context).all().map(withDefaults).filter(hasExercise).sort(byName);
  // Holds only the library plans that still use the exercise. If the library's version dropped it
  // but a client's copy has it, the plan is therefore listed with that client's name.
  const planIds = new Set(libraryPlans.map((plan) => plan.id));
  const copies = planCopies(context).where(hasExercise);
  const names = new Map(copies.map((copy) => [copy.id, copy.name]));
  const clientPlans = upcomingWorkouts(context)
    .filter(({ copy_id, workout_id }) => names.has(copy_id) && !planIds.has(workout_id))
    .map(({ copy_id, client_id }) => `${names.get(copy_id)} (${fullName(context.clients.get(client_id))})`);
  // The set keeps one entry for a client who has the same plan on several days.
  return { plans: [...libraryPlans.map(({ name }) => name), ...new Set(clientPlans)] };
}

/** The business's own exercises, then the library's; or just the requested one. */
function requestedExercises(request: Fields, context: Context): unknown[] {
  // `search_term` has two forms: fields with an `exercise_id` request one exercise, while text
  // searches by name.
  const id = idOf(fieldsOf(request['search_term'])['exercise_id']);
  if (id) {
    const own = ownExercises(context).find(id);
    if (own) return [{ ...ownRow(own), ...usesOf(id, context) }];
    const custom = customExercises(context).find(id);
    // The two flags come after the spreads, so they override fields of the same name.
    if (custom)
      return [
        {
          ...withVideos(context)(custom),
          ...usesOf(id, context),
          is_qz_exercise: 0,
          is_custom_exercise: 1,
        },
      ];
    const shared = libraryOf(context).find(id);
    return shared ? [withVideos(context)(sharedRow(shared))] : [];
  }
  // The list holds own and library exercises. Custom ones are returned only when requested by id.
  const matchesSearch = searchTest(text(request['search_term']));
  const rows = [
    ...ownExercises(context)
      .where(({ name }) => matchesSearch(name))
      .sort(byName)
      .map(ownRow),
    ...libraryOf(context)
      .where(({ name }) => matchesSearch(name))
      .sort(byName)
      .map(sharedRow)
      .map(withVideos(context)),
  ];
  const section = text(request['section']);
  if (!section) return pageOf(rows, request);
  // Accepts only the option fields themselves, not other row fields or inherited names such as
  // "toString".
  if (!Object.hasOwn(exerciseOptions, section)) return [];
  // The quotes make the match exact: "Back" is searched for with its quotes, so it isn't found in
  // ["Lower Back"].
  const option = JSON.stringify(text(request['category']));
  return rows.filter((row) => String((row as Fields)[section]).includes(option));
}

function valuesOf(request: Fields): OwnExercise {
  const qz_video_url = text(request['qz_video_url']);
  if (!isVideoAddress(qz_video_url)) throw refuse('Please enter a link to a video.');
  const description = longText(request['description']);
  if (!description) throw refuse('Please enter instructions.');
  // Unknown and repeated options are dropped without an error, and anything but a list counts as
  // no choice. With A and B permitted, [A, A, X] becomes [A].
  const chosen = fields.map(([field, options]) => {
    const selected: unknown = request[field];
    const isOption = (option: unknown): option is string => options.some((known) => known === option);
    return [field, Array.isArray(selected) ? [...new Set(selected.filter(isOption))] : []] as const;
  });
  return {
    name: requiredName(request['name']),
    qz_video_url,
    description,
    options: Object.fromEntries(chosen),
  };
}

/** Returns false if the business has no exercise with this id. */
export function removeOwnExercise(context: Context, id: unknown): boolean {
  const isOwn = Boolean(ownExercises(context).find(id));
  if (isOwn) ownExercises(context).remove(id);
  return isOwn;
}

export const ownExerciseCodes: Area = {
  codes: {
    qzexercises: { who: 'both', needs: [], get: requestedExercises },
    qzexercise: {
      needs: [],
      set: writesTo<OwnExercise>(ownExercises, { idIn: 'exercise_id', values: valuesOf, saved: newId }).set,
    },
    static_data: {
      who: 'both',
      needs: [],
      // The form receives the same lists that `valuesOf` checks against, so the two can't differ.
      get: () => ({
        qz_exercise: {
          qz_exercise_optional_fields: OPTIONAL_FIELDS,
          ...exerciseOptions,
          qz_exercise_set_options: SET_OPTIONS,
        },
      }),
    },
  },
};
