/*
 * Lists, shows, deletes and graphs the recorded workouts of a client, and supplies earlier values
 * for the next one. Each request first resolves the client and plan to a list of records, newest
 * first, and several steps depend on that order. A record is read together with the plan copy it
 * points to, which gives the exercises and their order. Newer plans yield flat rows, one per set;
 * older plans yield objects keyed by form field names.
 */
import { requestedClient } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { libraryOf } from './exercise-record.ts';
import { graphOf } from './graph.ts';
import { planCopies, plans } from './plan-record.ts';
import { rights, isTime, keysOf, recordsOf, removeRecord } from './workout-record.ts';
import type { OlderSet, WorkoutRecord } from './workout-record.ts';

/** The requested client and plan, with its records, newest first. */
function requestedRecords(context: Context, request: Fields) {
  const client_id = requestedClient(context, request).id;
  const workout_id = text(request['workout_id']);
  return { client_id, workout_id, records: recordsOf(context, client_id, workout_id) };
}

/**
 * Only the first ten characters of the requested date count, so a time after the day is ignored.
 * The client and plan are resolved first, so the search covers only their records.
 */
function recordOfDay(context: Context, request: Fields): Stored<WorkoutRecord> {
  const day = text(request['date_history']).slice(0, 10);
  const record = requestedRecords(context, request).records.find(({ date }) => date === day);
  if (!record) throw refuse('No workout was recorded that day.');
  return record;
}

/** One row per set of a newer plan. */
function setRows(context: Context, { id, copy_id, date, sets }: Stored<WorkoutRecord>) {
  // Rows follow the order of the plan copy, and an exercise without recorded sets gives no row.
  // `superset_id` counts from 0 but is sent from 1.
  return planCopies(context)
    .get(copy_id)
    .items.flatMap(({ qz_exercise_record_id, batch_id, superset_id }) =>
      (sets[qz_exercise_record_id] ?? []).map((data) => ({
        record_id: id,
        date,
        exercise_batch_id: batch_id,
        exercise_number_in_workout: superset_id + 1,
        qzexercise_id: qz_exercise_record_id,
        values_of_set: { data },
      })),
    );
}

/** Older plans send each set under the name of its form field. */
const setKey = (exercise: string, set: number) => `exercises[${exercise}][${set + 1}]`;
/**
 * Sets count from 0 here and from 1 in the field name: exercise "7", set 0 and column "Reps" give
 * "exercises[7][1][Reps][]". The column name and the raw parts are returned too, because callers
 * treat times differently.
 */
const cellsOf = (exercise: string, set: number, { values }: OlderSet) =>
  Object.entries(values).map(
    ([name, parts]) => [`${setKey(exercise, set)}[${name}][]`, name, parts] as const,
  );

const timeIn = ([min = '0', sec = '0']: readonly string[]) => ({ min, sec });

const schedule = (exercise: string, sets: readonly OlderSet[]) =>
  Object.fromEntries(
    sets.map(({ is_finished }, index) => [setKey(exercise, index), { is_finished: String(is_finished) }]),
  );

/** The recorded sets of an older plan, by exercise. */
function olderData(context: Context, { id, copy_id, older_sets }: Stored<WorkoutRecord>): object {
  // Starts from the exercises of the plan copy, not from the recorded sets, so an exercise that
  // was skipped still appears, with empty `sets`. Values other than times are joined with a space:
  // ['20', 'kg'] becomes "20 kg".
  const exercises = keysOf(planCopies(context).get(copy_id).exercises);
  return Object.fromEntries(
    exercises.map(([key, exercise]) => {
      const sets = older_sets[key] ?? [];
      return [
        key,
        {
          ...pick(exercise, 'id', 'name', 'type'),
          record_id: id,
          image_url: libraryOf(context).find(exercise.id)?.image_url ?? null,
          headers: exercise.sets.names,
          sets: Object.fromEntries(
            sets.map((set, index) => [
              index + 1,
              Object.fromEntries(
                cellsOf(key, index, set).map(([cell, name, parts]) => [
                  cell,
                  isTime(name) ? timeIn(parts) : parts.join(' '),
                ]),
              ),
            ]),
          ),
          sets_schedule: schedule(key, sets),
        },
      ];
    }),
  );
}

/** The latest sets of each exercise, even if it was skipped in the last workout. */
function lastSets(context: Context, latestFirst: readonly Stored<WorkoutRecord>[]): readonly object[] {
  // An exercise is taken from the newest record that has sets for it. Its id is added only after
  // the whole record is filtered; otherwise just its first set would remain. If the latest record
  // has three sets of A, and the one before has two of A and one of B, the result is three of A
  // and one of B.
  const found = new Set<string>();
  return latestFirst.flatMap((record) => {
    const rows = setRows(context, record).filter(({ qzexercise_id }) => !found.has(qzexercise_id));
    for (const { qzexercise_id } of rows) found.add(qzexercise_id);
    return rows;
  });
}

/** The previous values, to prefill the next workout. */
function previousOf(context: Context, latestFirst: readonly Stored<WorkoutRecord>[]): object {
  // Values of older plans come from the newest record alone, while `lastSets` goes through all of
  // them. Without any record, every part of the answer is empty.
  const [record] = latestFirst;
  const sets = Object.entries(record?.older_sets ?? {});
  const cells = sets.flatMap(([key, rows]) => rows.flatMap((set, index) => cellsOf(key, index, set)));
  const ofTimes = (wanted: boolean) => cells.filter(([, name]) => isTime(name) === wanted);
  // Times keep minutes and seconds apart. Other values send only their first part, so ['20', 'kg']
  // gives "20" here.
  return {
    qz_record: lastSets(context, latestFirst),
    result: Object.fromEntries(ofTimes(false).map(([cell, , [value = '']]) => [cell, value])),
    result_with_time: Object.fromEntries(ofTimes(true).map(([cell, , parts]) => [cell, timeIn(parts)])),
    sets_schedule: Object.assign({}, ...sets.map(([key, rows]) => schedule(key, rows))) as object,
  };
}

/**
 * A plan that no longer exists gets its name from the copy used by the newest record. The name is
 * empty if that isn't found either.
 */
function nameOf(context: Context, planId: string, records: readonly WorkoutRecord[]): string {
  return plans(context).find(planId)?.name ?? planCopies(context).find(records[0]?.copy_id)?.name ?? '';
}

export const historyCodes: Area = {
  codes: {
    get_workout_history_list: {
      ...rights,
      get: (request, context) => {
        const { client_id, workout_id, records } = requestedRecords(context, request);
        const workout_name = nameOf(context, workout_id, records);
        return { client_id, workout_id, workout_name, data: records.map(({ date }) => ({ date })) };
      },
    },
    get_workout_history_details: {
      ...rights,
      get: (request, context) => {
        const record = recordOfDay(context, request);
        // The copy decides the format. Newer plans also send their items, since `setRows` leaves
        // out exercises without sets.
        const { is_qz_workout, items } = planCopies(context).get(record.copy_id);
        return {
          ...pick(record, 'id', 'client_id', 'workout_id'),
          date_history: record.date,
          record_key: record.key ?? null,
          record_notes: { workout_notes: record.notes, record_exercises_notes: record.group_notes },
          ...(is_qz_workout
            ? { data: setRows(context, record), exercises: items }
            : { data: olderData(context, record) }),
        };
      },
    },
    delete_workout_history_details: {
      ...rights,
      // `delete_id` holds the same fields as a details request, so a day without a record is
      // refused here too.
      delete: (request, context) =>
        removeRecord(context, recordOfDay(context, fieldsOf(request['delete_id']))),
    },
    get_previous_record: {
      ...rights,
      get: (request, context) => {
        const { records } = requestedRecords(context, request);
        // While a record is corrected, the previous one is the one before it.
        const day = text(request['before']);
        // Dates start with the year and compare correctly as text. The strict comparison leaves
        // out the corrected day itself as well as later ones.
        return previousOf(context, day ? records.filter(({ date }) => date < day) : records);
      },
    },
    get_workout_graphs_data: {
      ...rights,
      // `graphOf` relies on the newest-first order to arrange and name the exercises.
      get: (request, context) => ({
        data: graphOf(context, requestedRecords(context, request).records),
      }),
    },
  },
};
