import { isDeepStrictEqual } from 'node:util';
import { format } from 'date-fns';
import { WorkoutConstants as Workout } from '../../src/app/workouts/workout.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { startIn } from '../core/terms.ts';
import { fieldsOf, flag, idOf, longText, numberOf, omit, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { mailTrainers } from '../messaging/tell.ts';
import { isTold } from '../settings/notifications.ts';
import { give } from './assigned-days.ts';
import { assigned, takenOff } from './assigned-record.ts';
import type { Assigned, Copy, Mark } from './assigned-record.ts';
import { listOf, setsIn } from './plan-items.ts';
import { planCopies } from './plan-record.ts';
import type { OlderExercise, Plan, PlanItem } from './plan-record.ts';
import { rights, checkDay, keysOf, recordsOf, removeRecord, workoutRecords } from './workout-record.ts';
import type { GroupNote, OlderSet, WorkoutRecord } from './workout-record.ts';

/**
 * What a record of a newer plan says, by the group of each exercise and its place there from 1. Where it names the exercises
 * themselves that counts: the trainer may have changed the plan while the client was at it.
 */
function newerSets(value: unknown, items: readonly PlanItem[]): WorkoutRecord['sets'] {
  const groups = fieldsOf(value);
  const all = Object.values(groups).flatMap((group) => Object.values(fieldsOf(group)).map(fieldsOf));
  const named = new Map(all.map((entry) => [idOf(entry['qzexercise_id']), entry]));
  return Object.fromEntries(
    items.flatMap(({ qz_exercise_record_id, batch_id, superset_id }) => {
      const there = fieldsOf(fieldsOf(groups[batch_id])[superset_id + 1]);
      const { sets } = named.get(qz_exercise_record_id) ?? (idOf(there['qzexercise_id']) ? {} : there);
      return sets ? [[qz_exercise_record_id, setsIn(sets)]] : [];
    }),
  );
}

/** A number is one; what a plan says in words, such as "8-10", stays. */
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
      exercise.sets.values.map((_, at) => setOf(key, exercise, at + 1)),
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
  // All of them have the room of one.
  longText(notes.map(({ note }) => note).join(' '));
  return notes;
}

/** What the request says; of what it leaves out, what was there before. */
function recorded(request: Fields, plan: Plan, before: WorkoutRecord | undefined) {
  const { qzworkout_record, exercises, record_notes, record_exercises_notes } = request;
  return {
    notes: record_notes === undefined ? (before?.notes ?? '') : longText(record_notes),
    group_notes: record_exercises_notes ? groupNotes(record_exercises_notes) : (before?.group_notes ?? []),
    sets: qzworkout_record ? newerSets(qzworkout_record, plan.items) : (before?.sets ?? {}),
    older_sets: exercises ? olderSets(request, plan.exercises) : (before?.older_sets ?? {}),
  };
}

/** Who has done a workout once more loses nothing because the first record was removed meanwhile. */
function namedIn(request: Fields, context: Context): string | null {
  const id = idOf(request['edit_record_id'] ?? request['record_id']);
  return flag(request['is_another_workout']) && !workoutRecords(context).find(id) ? '' : id;
}

/** The plan that was completed, if that isn't the one that was named, or why nothing was. */
interface Saved {
  readonly success?: true;
  readonly assign_id?: string;
  readonly error?: string;
  readonly recorded_id?: string;
}

const dayIn = (request: Fields) =>
  request['record_date'] ?? request['date-client-record-workout'] ?? request['date-client-edit-workout'];

/** Of which plan a request records something, and what is recorded of it already. */
interface Meant {
  readonly of: Copy;
  readonly before?: Stored<WorkoutRecord> | undefined;
  readonly isTakenOff?: true;
}

function meantBy(assignId: string, recordId: string | null, context: Context): Meant {
  if (recordId) {
    const before = workoutRecords(context).get(recordId);
    return { of: before, before };
  }
  // What was taken off the client meanwhile may have been done all the same.
  const [gone] = takenOff(context).where(({ assign_id }) => assign_id === assignId);
  if (gone) return { of: gone, isTakenOff: true };
  const plan = assigned(context).get(assignId);
  // What is recorded once more is no second workout.
  const before = workoutRecords(context).find(plan.record_id);
  return { of: before ?? plan, before };
}

function save(request: Fields, context: Context): Saved | undefined {
  const [key, assignId] = [idOf(request['record_key']), text(request['workout_assign_id'])];
  // What this very sending has stored before, if its answer got lost.
  const [own] = key ? workoutRecords(context).where((record) => record.key === key) : [];
  const named = own?.id ?? namedIn(request, context);
  const { of, before, isTakenOff } = meantBy(assignId, named, context);
  clientFor(context, of.client_id);
  const record: WorkoutRecord = {
    ...pick(of, 'client_id', 'workout_id', 'copy_id'),
    assign_id: before?.assign_id ?? assignId,
    key,
    date: startIn(dayIn(request) ?? before?.date, context),
    ...recorded(request, planCopies(context).get(of.copy_id), before),
  };
  if (isTakenOff || (!own && before && flag(request['is_another_workout'])))
    return storeAnother(context, record);
  // Perhaps the client has the workout open as well as the trainer.
  const isUnaware = !named && request['date-client-edit-workout'] === undefined;
  if (before && isUnaware && !haveSameValues(before, record))
    return { error: 'This workout has been recorded meanwhile.', recorded_id: before.id };
  store(context, before?.id, record);
  // What became of each exercise is sent next, and belongs there.
  return record.assign_id === assignId ? undefined : { success: true, assign_id: record.assign_id };
}

/** The record, and with it what became of each exercise where the request says so. */
function saveWhole(request: Fields, context: Context): object | undefined {
  const saved = save(request, context);
  const marks = request[Workout.COMPLETE_EX_DATA];
  if (marks && !saved?.error) mark(context, saved?.assign_id ?? request['workout_assign_id'], marks);
  return saved;
}

/** Whether two records of a workout are the same, whatever sending they came with. */
const haveSameValues = (one: Stored<WorkoutRecord>, other: WorkoutRecord, ...but: readonly 'assign_id'[]) =>
  isDeepStrictEqual(omit(one, 'id', 'key', ...but), omit(other, 'key', ...but));

/** A workout that was done once more, on a day of its own. What the client has to do on that day is done by it. */
function storeAnother(context: Context, record: WorkoutRecord): Saved {
  const { client_id, workout_id, copy_id, date } = record;
  const sent = recordsOf(context, client_id, workout_id).find((other) =>
    haveSameValues(other, record, 'assign_id'),
  );
  if (sent) return { assign_id: sent.assign_id };
  checkDay(context, record, undefined);
  const due = assigned(context).where(
    (plan) =>
      plan.client_id === client_id &&
      plan.workout_id === workout_id &&
      plan.assigned_date === date &&
      plan.is_active === 1 &&
      !plan.record_id,
  )[0];
  if (due) assigned(context).change(due.id, { copy_id });
  const { id: assign_id } = due ?? give(context, { client_id, workout_id, copy_id, assigned_date: date });
  store(context, undefined, { ...record, assign_id });
  return { assign_id };
}

function store(context: Context, id: string | undefined, record: WorkoutRecord): void {
  checkDay(context, record, id);
  if (id) {
    workoutRecords(context).change(id, record);
    return;
  }
  assigned(context).change(record.assign_id, { record_id: workoutRecords(context).add(record).id });
  if (context.isClient && isTold(context, 'email_trainer_when_records_workout')) tellTrainer(context, record);
}

function tellTrainer(context: Context, { client_id, copy_id, date }: WorkoutRecord): void {
  const client = context.clients.get(client_id);
  const trainer = context.trainers.find(client.trainer_id);
  if (!trainer || trainer.is_deactivated) return;
  mailTrainers(context, [trainer], {
    subject: `${fullName(client)} has recorded a workout`,
    text: `${planCopies(context).get(copy_id).name}, ${format(dateOf(date), 'd MMM yyyy')}`,
    clients: [client_id],
  });
}

/** What was planned is what was done. */
export function completeAsPlanned(context: Context, plan: Stored<Assigned>, date: string): void {
  const { items, exercises } = planCopies(context).get(plan.copy_id);
  store(context, undefined, {
    ...pick(plan, 'client_id', 'workout_id', 'copy_id'),
    assign_id: plan.id,
    date,
    notes: '',
    group_notes: [],
    sets: Object.fromEntries(
      items
        .filter(({ exercise_sets }) => exercise_sets.length)
        .map((item) => [item.qz_exercise_record_id, item.exercise_sets]),
    ),
    older_sets: Object.fromEntries(keysOf(exercises).map(([key, exercise]) => [key, plannedSets(exercise)])),
  });
  const marks = items.map((item) => ({
    exercise_id: item.qz_exercise_record_id,
    status: 'completed' as const,
    batch_id: item.batch_id,
  }));
  assigned(context).change(plan.id, { marks });
}

/** "1m 30s" is recorded as minutes and seconds, "12 kg" as a number with its unit. */
const plannedSets = ({ sets }: OlderExercise): OlderSet[] =>
  sets.values.map((row) => ({
    values: Object.fromEntries(sets.names.map((name, at) => [name, partsOf(row[at] ?? '')])),
    is_finished: 1,
  }));

const partsOf = (planned: string): readonly string[] =>
  /^(\d+)m (\d+)s$/.exec(planned)?.slice(1) ?? planned.split(' ', 2);

function mark(context: Context, assignId: unknown, value: unknown): void {
  const plan = recordFor(context, assigned, assignId);
  const { items } = planCopies(context).get(plan.copy_id);
  const groups = new Map(items.map((item) => [item.qz_exercise_record_id, item.batch_id]));
  const marks = listOf(value, 500, 'exercises')
    .map(fieldsOf)
    .flatMap((sent): Mark | [] => {
      const exercise_id = text(sent['exercise_id']);
      const batch_id = groups.get(exercise_id);
      const status = sent['status'] === 'completed' ? 'completed' : 'missed';
      return batch_id === undefined ? [] : { exercise_id, status, batch_id };
    });
  assigned(context).change(plan.id, { marks });
}

export const recordingCodes: Area = {
  codes: {
    set_record_workout: { ...rights, set: saveWhole },
    instant_workout_complete: {
      ...rights,
      set: (request, context) => {
        const plan = recordFor(context, assigned, request['workout_assign_id']);
        if (!plan.record_id) completeAsPlanned(context, plan, startIn(request['assign_date'], context));
      },
    },
    undo_workout_completion: {
      ...rights,
      set: (request, context) => {
        const { record_id } = recordFor(context, assigned, request['workout_assign_id']);
        const record = workoutRecords(context).find(record_id);
        if (record) removeRecord(context, record);
      },
    },
    complete_ex_data: {
      ...rights,
      get: (request, context) => recordFor(context, assigned, request['workout_assign_id']).marks ?? [],
      set: (request, context) =>
        mark(context, request['workout_assign_id'], request[Workout.COMPLETE_EX_DATA]),
    },
  },
};
