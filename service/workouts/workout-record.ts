import { addDays } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { ForBusiness } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { assigned } from './assigned-record.ts';
import type { Copy } from './assigned-record.ts';
import { allOf } from './plan-record.ts';
import type { OlderExercise, SetValue } from './plan-record.ts';

/** What was done of one exercise of an older plan, by set: the values of each column, and whether the set was finished. */
export interface OlderSet {
  readonly values: Readonly<Record<string, readonly string[]>>;
  readonly is_finished: 0 | 1;
}

export interface GroupNote {
  readonly batch_id: string;
  readonly exercise_id: string;
  readonly note: string;
}

/** What a client has done of a plan on one day. There is one for a plan and a day: by these the app asks for it. */
export interface WorkoutRecord extends Copy {
  /** The client's plan that it completes. */
  readonly assign_id: string;
  readonly date: string;
  readonly notes: string;
  readonly group_notes: readonly GroupNote[];
  /** Of a newer plan, by the id of the item. */
  readonly sets: Readonly<Record<string, readonly (readonly SetValue[])[]>>;
  /** Of an older plan, by the key of the exercise. */
  readonly older_sets: Readonly<Record<string, readonly OlderSet[]>>;
  /** What the app has called it: so it is known again when its answer got lost, until somebody else changes it. */
  readonly key?: string | null;
}

/** Clients record what they do themselves, and see and remove it. */
export const rights: ForBusiness = {
  who: 'both',
  needs: TrainerConstants.CLIENTS_PERMISSION,
  writers: 'both',
  hiddenBy: 'hide_workout',
};

export const workoutRecords = (context: Context): Collection<WorkoutRecord> =>
  context.collection('workout_record');

/** What a client has recorded of a plan, latest first. */
export const recordsOf = (context: Context, clientId: string, planId: string): Stored<WorkoutRecord>[] =>
  workoutRecords(context)
    .where(({ client_id, workout_id }) => client_id === clientId && workout_id === planId)
    .sort((one, other) => other.date.localeCompare(one.date));

/** What the client has of this plan is to be done again. */
export function removeRecord(context: Context, record: Stored<WorkoutRecord>): void {
  workoutRecords(context).remove(record.id);
  const plan = assigned(context).find(record.assign_id);
  if (plan?.record_id === record.id) assigned(context).change(plan.id, { record_id: null, marks: [] });
}

export const refuseRecorded = () =>
  refuse('This workout is already recorded for that day. Please choose another one.');

export function checkDay(
  context: Context,
  { client_id, workout_id, date }: WorkoutRecord,
  ownId: string | undefined,
): void {
  // Where the phone is, it may be tomorrow already.
  if (date > dayOf(addDays(context.now, 1)))
    throw refuse('This day is still to come. Please choose another one.');
  const others = recordsOf(context, client_id, workout_id).filter(({ id }) => id !== ownId);
  if (others.some((other) => other.date === date)) throw refuseRecorded();
}

/** The exercises of an older plan by the keys under which records have them: the same exercise may be there twice. */
export const keysOf = (exercises: readonly OlderExercise[]): (readonly [string, OlderExercise])[] =>
  allOf(exercises).map((exercise, at) => [`${exercise.id}-${at + 1}`, exercise]);

/** What older plans measure in minutes and seconds. */
export const isTime = (column: string) => column === 'Time' || column === 'Rest Period';
