import { WorkoutConstants as Workout } from '../../src/app/workouts/workout.constants.ts';
import type { Context } from '../core/context.ts';
import { fieldsOf, flag, idOf, longText, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { assigned, assignedSeries, removedAssigned } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { listOf, setsIn } from './plan-items.ts';
import { planCopies } from './plan-record.ts';
import type { OlderExercise, Plan, PlanItem } from './plan-record.ts';
import { keysOf, workoutRecords } from './workout-record.ts';
import type { GroupNote, OlderSet, WorkoutRecord } from './workout-record.ts';

// Reads from a request what was done in a workout: the version of the plan, and the recorded values.

/** A client's copy of a plan, with the earlier ones. */
export type VersionedCopy = Copy & Pick<Assigned, 'earlier_copies'>;

/**
 * All versions of a plan that the client has had. If several match the record, the first one counts: the latest if the
 * workout is repeated, otherwise the one in `copy`.
 */
function versionsOf(context: Context, request: Fields, copy: VersionedCopy): ReadonlySet<string> {
  const isSame = ({ client_id, workout_id }: Copy) =>
    client_id === copy.client_id && workout_id === copy.workout_id;
  const plans = assigned(context).where(isSame);
  const opened = plans.filter(({ id }) => id === request['workout_assign_id']);
  const holders: readonly VersionedCopy[] = [
    ...(flag(request['is_another_workout']) ? opened : []),
    copy,
    ...plans,
    ...workoutRecords(context).where(isSame),
    // A repeated workout may have a version that no day has, or that was removed since.
    ...assignedSeries(context).where(isSame),
    ...removedAssigned(context).where(isSame),
  ];
  return new Set(holders.flatMap(({ copy_id, earlier_copies = [] }) => [copy_id, ...earlier_copies]));
}

const marksIn = (request: Fields) =>
  listOf(request[Workout.COMPLETE_EX_DATA], 500, 'exercises').map(fieldsOf);

/** The exercises for which the request has values or a status. */
function recordedExercises(request: Fields): readonly string[] {
  const groups = Object.values(fieldsOf(request['qzworkout_record'])).map(fieldsOf);
  const newer = groups.flatMap(Object.values).map((entry) => fieldsOf(entry)['qzexercise_id']);
  const older = Object.keys(fieldsOf(request['exercises']));
  const marked = marksIn(request).map(({ exercise_id }) => exercise_id);
  return [...newer, ...older, ...marked].flatMap((id) => idOf(id) ?? []);
}

/**
 * The version of the plan that was done, as the trainer may have changed it during the workout: the one with the recorded
 * exercises and, if the request has the status of each, the fewest others.
 */
export function versionDone(context: Context, request: Fields, copy: VersionedCopy): string {
  const recorded = recordedExercises(request);
  const hasMarks = marksIn(request).length > 0;
  const versions = [...versionsOf(context, request, copy)].map((id) => {
    const { items, exercises } = planCopies(context).get(id);
    const own = [
      ...items.map((item) => item.qz_exercise_record_id),
      ...keysOf(exercises).map(([key]) => key),
    ];
    const missing = recorded.filter((exercise) => !own.includes(exercise)).length;
    return { id, missing, size: hasMarks ? own.length : 0 };
  });
  return versions.sort((a, b) => a.missing - b.missing || a.size - b.size)[0]?.id ?? copy.copy_id;
}

/**
 * The recorded sets of a newer plan. The request lists them by group and position, from 1. If it names the
 * exercises, their ids are used instead, as the trainer may have changed the plan during the workout.
 */
function newerSets(value: unknown, items: readonly PlanItem[]): WorkoutRecord['sets'] {
  const groups = fieldsOf(value);
  const all = Object.values(groups).flatMap((group) => Object.values(fieldsOf(group)).map(fieldsOf));
  const named = new Map(all.map((entry) => [idOf(entry['qzexercise_id']), entry]));
  return Object.fromEntries(
    items.flatMap(({ qz_exercise_record_id, batch_id, superset_id }) => {
      const byPosition = fieldsOf(fieldsOf(groups[batch_id])[superset_id + 1]);
      const { sets } =
        named.get(qz_exercise_record_id) ?? (idOf(byPosition['qzexercise_id']) ? {} : byPosition);
      return sets ? [[qz_exercise_record_id, setsIn(sets)]] : [];
    }),
  );
}

/** Numbers are normalised; texts such as "8-10" stay. */
function olderValue(value: unknown): string {
  const typed = text(value);
  return typed === '' || Number.isNaN(Number(typed)) ? typed : String(numberOf(typed));
}

function olderSets(request: Fields, exercises: readonly OlderExercise[]): WorkoutRecord['older_sets'] {
  const [recorded, schedule] = [fieldsOf(request['exercises']), fieldsOf(request['sets_schedule'])];
  const setOf = (key: string, { sets }: OlderExercise, number: number): OlderSet => ({
    values: Object.fromEntries(
      sets.names.map((name) => [
        name,
        listOf(fieldsOf(fieldsOf(recorded[key])[number])[name], 2, 'values').map(olderValue),
      ]),
    ),
    is_finished: flag(fieldsOf(schedule[`exercises[${key}][${number}]`])[number]),
  });
  return Object.fromEntries(
    keysOf(exercises).map(([key, exercise]) => [
      key,
      exercise.sets.values.map((_, index) => setOf(key, exercise, index + 1)),
    ]),
  );
}

function groupNotes(value: unknown): GroupNote[] {
  const notes = listOf(value, 500, 'notes')
    .map(fieldsOf)
    .map(({ batch_id, exercise_id, note }) => ({
      batch_id: text(batch_id),
      exercise_id: text(exercise_id),
      note: longText(note),
    }));
  // Together they can be as long as one note.
  longText(notes.map(({ note }) => note).join(' '));
  return notes.filter(({ note }) => note);
}

/** The recorded values. Fields missing from the request keep their previous value. */
export function recordedValues(request: Fields, plan: Plan, before: WorkoutRecord | undefined) {
  const { qzworkout_record, exercises, record_notes, record_exercises_notes } = request;
  return {
    notes: record_notes === undefined ? (before?.notes ?? '') : longText(record_notes),
    group_notes: record_exercises_notes ? groupNotes(record_exercises_notes) : (before?.group_notes ?? []),
    sets: qzworkout_record ? newerSets(qzworkout_record, plan.items) : (before?.sets ?? {}),
    older_sets: exercises ? olderSets(request, plan.exercises) : (before?.older_sets ?? {}),
  };
}
