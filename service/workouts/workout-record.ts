import { addDays } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { ForBusiness } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, dayText } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { assigned, assignedSeries, removeAssigned } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { allOf, planCopies } from './plan-record.ts';
import type { OlderExercise, Plan, SetValue } from './plan-record.ts';

/** One recorded set of an older plan: its values by column, and whether it was finished. */
export interface OlderSet {
  readonly values: Readonly<Record<string, readonly string[]>>;
  readonly is_finished: 0 | 1;
}

export interface GroupNote {
  readonly batch_id: string;
  readonly exercise_id: string;
  readonly note: string;
}

/** A recorded workout. There is one per plan and day, as the app requests records by these. */
export interface WorkoutRecord extends Copy {
  /** The assigned workout that it completes. */
  readonly assign_id: string;
  /** Set if that workout was only added to the client's list for this record. */
  readonly is_extra?: 1;
  readonly date: string;
  readonly notes: string;
  readonly group_notes: readonly GroupNote[];
  /** For newer plans, by item id. */
  readonly sets: Readonly<Record<string, readonly (readonly SetValue[])[]>>;
  /** For older plans, by exercise key. */
  readonly older_sets: Readonly<Record<string, readonly OlderSet[]>>;
  /** The app's key for this version, to recognise a repeated request after a lost response. */
  readonly key?: string | null;
  /** What the record was before its latest changes, the newest first. Somebody may still have one of these open. */
  readonly earlier_versions?: readonly RecordVersion[];
}

export type RecordVersion = Pick<
  WorkoutRecord,
  'key' | 'date' | 'notes' | 'group_notes' | 'sets' | 'older_sets'
>;

/** The current version of a record, followed by the earlier ones. */
export const versionsIn = (record: WorkoutRecord): readonly RecordVersion[] => [
  pick(record, 'key', 'date', 'notes', 'group_notes', 'sets', 'older_sets'),
  ...(record.earlier_versions ?? []),
];

/** Clients can record, see and delete their own workouts. */
export const rights: ForBusiness = {
  who: 'both',
  needs: TrainerConstants.CLIENTS_PERMISSION,
  writers: 'both',
  hiddenBy: 'hide_workout',
};

export const workoutRecords = (context: Context): Collection<WorkoutRecord> =>
  context.collection('workout_record');

/** A client's records of a plan, newest first. */
export const recordsOf = (context: Context, clientId: string, planId: string): Stored<WorkoutRecord>[] =>
  workoutRecords(context)
    .where(({ client_id, workout_id }) => client_id === clientId && workout_id === planId)
    .sort((a, b) => b.date.localeCompare(a.date));

/** The workout that a record completes. Undefined if it was removed from the client since. */
export function completedBy(
  context: Context,
  { id, assign_id }: Stored<WorkoutRecord>,
): Stored<Assigned> | undefined {
  const plan = assigned(context).find(assign_id);
  return plan?.record_id === id ? plan : undefined;
}

/** The plan to show for a workout. If it is recorded, this is the version that the client did, perhaps of another day. */
export const shownPlan = (context: Context, { record_id, copy_id }: Assigned): Stored<Plan> =>
  planCopies(context).get(workoutRecords(context).find(record_id)?.copy_id ?? copy_id);

/** The client's open workout of the same plan on the record's day. */
export const openOn = (
  context: Context,
  { client_id, workout_id, date }: Pick<WorkoutRecord, 'client_id' | 'workout_id' | 'date'>,
): Stored<Assigned> | undefined =>
  assigned(context).where(
    (plan) =>
      plan.client_id === client_id &&
      plan.workout_id === workout_id &&
      plan.assigned_date === date &&
      plan.is_active === 1 &&
      !plan.record_id,
  )[0];

/**
 * The version of the plan for a client who does a recorded workout again: today's, as the new record completes that
 * workout, or the latest one of the series.
 */
export const versionToRepeat = (context: Context, plan: Stored<Assigned>): Copy =>
  openOn(context, { ...plan, date: dayOf(context.now) }) ?? assignedSeries(context).find(plan.series) ?? plan;

/** Reopens the workout that a record completes, or removes it if it was only added for this record. */
export function reopen(context: Context, record: Stored<WorkoutRecord>): void {
  const plan = completedBy(context, record);
  if (plan && record.is_extra) removeAssigned(context, [plan]);
  else if (plan) assigned(context).change(plan.id, { record_id: null, marks: [] });
}

/** Deletes a record, so that the workout no longer counts as done. */
export function removeRecord(context: Context, record: Stored<WorkoutRecord>): void {
  reopen(context, record);
  workoutRecords(context).remove(record.id);
}

export const refuseRecorded = (day = 'that day') =>
  refuse(`This workout has already been recorded for ${day}. Please choose another day.`);

export function checkDay(
  context: Context,
  { client_id, workout_id, date }: WorkoutRecord,
  ownId: string | undefined,
): void {
  // It may already be tomorrow in the phone's time zone.
  if (date > dayOf(addDays(context.now, 1)))
    throw refuse('That day is in the future. Please choose another one.');
  const others = recordsOf(context, client_id, workout_id).filter(({ id }) => id !== ownId);
  if (others.some((other) => other.date === date)) throw refuseRecorded(dayText(date));
}

/**
 * The exercises of an older plan by the keys used in records. The number is needed as an exercise may occur
 * twice.
 */
export const keysOf = (exercises: readonly OlderExercise[]): (readonly [string, OlderExercise])[] =>
  allOf(exercises).map((exercise, index) => [`${exercise.id}-${index + 1}`, exercise]);

/** The columns that older plans record as minutes and seconds. */
export const isTime = (column: string) => column === 'Time' || column === 'Rest Period';
