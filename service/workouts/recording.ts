import { isDeepStrictEqual } from 'node:util';
import { format } from 'date-fns';
import { WorkoutConstants as Workout } from '../../src/app/workouts/workout.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseStart } from '../core/terms.ts';
import { fieldsOf, flag, idOf, omit, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { emailTrainers } from '../messaging/notify-trainers.ts';
import { isNotificationOn } from '../settings/notifications.ts';
import { addAssigned } from './assigned-days.ts';
import { assigned, removedAssigned } from './assigned-record.ts';
import type { Assigned, Mark } from './assigned-record.ts';
import { mergeRecords } from './merge-records.ts';
import { listOf } from './plan-items.ts';
import { planCopies } from './plan-record.ts';
import type { OlderExercise } from './plan-record.ts';
import { recordedValues, versionDone } from './recorded-values.ts';
import type { VersionedCopy } from './recorded-values.ts';
import {
  rights,
  checkDay,
  completedBy,
  keysOf,
  openOn,
  recordsOf,
  removeRecord,
  reopen,
  shownPlan,
  versionsIn,
  workoutRecords,
} from './workout-record.ts';
import type { OlderSet, RecordVersion, WorkoutRecord } from './workout-record.ts';

/** The id of the record to edit. Null if the user repeats a workout whose first record has since been deleted. */
function requestedRecordId(request: Fields, context: Context): string | null {
  const id = idOf(request['edit_record_id'] ?? request['record_id']);
  if (!id || workoutRecords(context).find(id)) return id;
  if (flag(request['is_another_workout'])) return null;
  // The client may have undone the workout while the trainer had it open.
  throw refuse('This record has been deleted. To record the workout again, open it from the list.');
}

/** `assign_id` is set if a different workout was completed than the one requested. */
interface Saved {
  readonly success?: true;
  readonly assign_id?: string;
  /** The day whose workout was completed instead, if the app should tell the user. */
  readonly completed_date?: string;
  readonly error?: string;
  readonly recorded_id?: string;
}

const requestedDay = (request: Fields) =>
  request['record_date'] ?? request['date-client-record-workout'] ?? request['date-client-edit-workout'];

/** What a request records. */
interface Target {
  readonly copy: VersionedCopy;
  /** The open workout that the record will complete, if any. */
  readonly plan?: Stored<Assigned>;
  readonly before?: Stored<WorkoutRecord> | undefined;
}

function targetOf(request: Fields, recordId: string | null, context: Context): Target {
  const assignId = text(request['workout_assign_id']);
  if (!recordId) {
    // The client may have done a workout that was removed since.
    const [removed] = removedAssigned(context).where(({ assign_id }) => assign_id === assignId);
    if (removed) return { copy: recordFor(context, removedAssigned, removed.id) };
  }
  const plan = recordId ? assigned(context).find(assignId) : assigned(context).get(assignId);
  // The history names records by `record_id`, whichever workout it was opened from.
  if (plan && !plan.record_id && request['record_id'] === undefined) {
    clientFor(context, plan.client_id);
    const before = existingRecord(context, plan, requestedDay(request));
    if (!recordId || before?.id === recordId) return { copy: plan, plan, before };
  }
  const before = recordFor(context, workoutRecords, recordId ?? plan?.record_id);
  return { copy: before, before };
}

/**
 * The record that an open workout already has for a day, as there is one per plan and day: the workout was
 * assigned for that day afterwards, or it was removed and assigned again.
 */
const existingRecord = (
  context: Context,
  plan: Stored<Assigned>,
  day: unknown,
): Stored<WorkoutRecord> | undefined =>
  recordsOf(context, plan.client_id, plan.workout_id).find(
    (record) => record.date === day && (plan.assigned_date === day || !completedBy(context, record)),
  );

function save(request: Fields, context: Context): Saved | undefined {
  const key = idOf(request['record_key']);
  // The same request may have arrived before, with its response lost.
  const [own] = key ? workoutRecords(context).where((record) => isSentAs(record, key)) : [];
  const recordId = own?.id ?? requestedRecordId(request, context);
  const { copy, plan, before } = targetOf(request, recordId, context);
  const copy_id = versionDone(context, request, copy);
  const opened = text(request['workout_assign_id']);
  const record: WorkoutRecord = {
    ...pick(copy, 'client_id', 'workout_id'),
    copy_id,
    assign_id: before?.assign_id ?? opened,
    key,
    date: parseStart(requestedDay(request) ?? before?.date, context),
    ...recordedValues(request, planCopies(context).get(copy_id), before),
  };
  if (!own && flag(request['is_another_workout'])) return savedFor(opened, addOnce(context, record));
  if (!before) return savedFor(opened, addOnce(context, record), record.date);
  const version = newVersion(request, recordId, before, record);
  if (!version) return { error: 'This workout has already been recorded.', recorded_id: before.id };
  const completed = change(context, before, version, plan);
  return savedFor(opened, completed, completed === before.assign_id ? undefined : version.date);
}

/** Names the completed workout if it isn't the opened one, as the app sends the completed exercises next. */
const savedFor = (opened: string, assign_id: string, completed_date?: string): Saved | undefined =>
  assign_id === opened ? undefined : { success: true, assign_id, ...(completed_date && { completed_date }) };

/** Saves the record and, if sent along, which exercises were completed. */
function saveWithMarks(request: Fields, context: Context): object | undefined {
  const saved = save(request, context);
  const marks = request[Workout.COMPLETE_EX_DATA];
  if (marks && !saved?.error) mark(context, saved?.assign_id ?? request['workout_assign_id'], marks);
  return saved;
}

/** The new version of a record that exists already. Undefined if the user has to decide whether to replace it. */
function newVersion(
  request: Fields,
  recordId: string | null,
  before: Stored<WorkoutRecord>,
  record: WorkoutRecord,
): WorkoutRecord | undefined {
  const openedKey = request['opened_key'];
  if (openedKey !== undefined) return withOthersChanges(before, record, idOf(openedKey));
  if (recordId || request['date-client-edit-workout'] !== undefined) return record;
  // The client and the trainer may both have had the workout open, and recorded it.
  return haveSameValues(before, record) ? record : undefined;
}

/** Adds what has changed since the user opened the version with this key. */
function withOthersChanges(
  before: Stored<WorkoutRecord>,
  record: WorkoutRecord,
  openedKey: string | null,
): WorkoutRecord | undefined {
  // After a lost response, the request is sent again. Its changes are then made to the same version as before.
  const versions = versionsIn(before).filter((version) => !isSentAs(version, record.key));
  const opened = versions.find(({ key = null }) => key === openedKey);
  const [latest] = versions;
  if (!opened || !latest) return haveSameValues(before, record) ? record : undefined;
  const merged = mergeRecords(opened, record, latest);
  return merged && { ...record, ...merged };
}

/** Whether the request with this key has saved a version. Each time it is sent again with changes, the key gets another "#". */
const isSentAs = ({ key: saved }: RecordVersion, key: string | null | undefined): boolean =>
  Boolean(key) && (saved === key || Boolean(saved?.startsWith(`${key}#`)));

/** Compares two records except for their ids, request keys and workouts. */
function haveSameValues(a: Stored<WorkoutRecord>, b: WorkoutRecord): boolean {
  const links = ['key', 'assign_id', 'is_extra', 'earlier_versions'] as const;
  return isDeepStrictEqual(omit(a, 'id', ...links), omit(b, ...links));
}

/** Adds a record, unless there is already one with the same values. Returns the workout that it completes. */
function addOnce(context: Context, record: WorkoutRecord): string {
  const others = recordsOf(context, record.client_id, record.workout_id);
  return others.find((other) => haveSameValues(other, record))?.assign_id ?? add(context, record);
}

/**
 * Adds a record, and returns the workout that it completes. This is the workout of the record's day, even if another
 * day's was opened, as each day can only be recorded once. A repeated or removed workout is added to the client's list.
 */
function add(context: Context, record: WorkoutRecord): string {
  const { client_id, workout_id, copy_id, date } = record;
  checkDay(context, record, undefined);
  const requested = assigned(context).find(record.assign_id);
  const plan = openOn(context, record) ?? (requested?.record_id ? undefined : requested);
  const { id: assign_id } =
    plan ?? addAssigned(context, { client_id, workout_id, copy_id, assigned_date: date });
  const { id } = workoutRecords(context).add({ ...record, assign_id, ...(!plan && { is_extra: 1 }) });
  assigned(context).change(assign_id, { record_id: id });
  if (context.isClient && isNotificationOn(context, 'email_trainer_when_records_workout'))
    tellTrainer(context, record);
  return assign_id;
}

/** Whoever has opened a record before its last few changes is asked instead of merging theirs. */
const MAX_VERSIONS = 5;

/**
 * Changes a record, and returns the workout that it completes. This is `plan`, if given, or the open one of the
 * record's new day.
 */
function change(
  context: Context,
  before: Stored<WorkoutRecord>,
  record: WorkoutRecord,
  plan: Stored<Assigned> | undefined,
): string {
  checkDay(context, record, before.id);
  if (!isSentAs(before, record.key) || !haveSameValues(before, record)) {
    const versions = versionsIn(before);
    // Each version needs its own key, as somebody may have opened the record before the request was sent again.
    const sent = versions.find((version) => isSentAs(version, record.key));
    const key = sent ? `${sent.key}#` : record.key;
    const earlier_versions = versions.slice(0, MAX_VERSIONS);
    workoutRecords(context).change(before.id, { ...record, key, earlier_versions });
  }
  const next = plan ?? (record.date === before.date ? undefined : openOn(context, record));
  if (next) complete(context, next, before);
  else if (before.is_extra && completedBy(context, before))
    assigned(context).change(before.assign_id, { assigned_date: record.date });
  return next?.id ?? before.assign_id;
}

/** Lets an existing record complete an open workout, instead of the one that it completed before. */
function complete(context: Context, plan: Stored<Assigned>, record: Stored<WorkoutRecord>): void {
  const marks = completedBy(context, record)?.marks ?? [];
  reopen(context, record);
  assigned(context).change(plan.id, { record_id: record.id, marks });
  workoutRecords(context).change(record.id, { assign_id: plan.id, is_extra: undefined });
}

function tellTrainer(context: Context, { client_id, copy_id, date }: WorkoutRecord): void {
  const client = context.clients.get(client_id);
  const trainer = context.trainers.find(client.trainer_id);
  if (!trainer || trainer.is_deactivated) return;
  emailTrainers(context, [trainer], {
    subject: `${fullName(client)} has recorded a workout`,
    text: `${planCopies(context).get(copy_id).name}, ${format(dateOf(date), 'd MMM yyyy')}`,
    clients: [client_id],
  });
}

/** Records the planned values as done. */
export function completeAsPlanned(context: Context, plan: Stored<Assigned>, date: string): void {
  const { items, exercises } = planCopies(context).get(plan.copy_id);
  add(context, {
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

/** Splits "1m 30s" into minutes and seconds, and "12 kg" into number and unit. */
const plannedSets = ({ sets }: OlderExercise): OlderSet[] =>
  sets.values.map((row) => ({
    values: Object.fromEntries(sets.names.map((name, index) => [name, partsOf(row[index] ?? '')])),
    is_finished: 1,
  }));

const partsOf = (planned: string): readonly string[] =>
  /^(\d+)m (\d+)s$/.exec(planned)?.slice(1) ?? planned.split(' ', 2);

function mark(context: Context, assignId: unknown, value: unknown): void {
  // The client may be correcting the record of a workout that was removed since.
  if (removedAssigned(context).where(({ assign_id }) => assign_id === assignId).length) return;
  const plan = recordFor(context, assigned, assignId);
  const { items } = shownPlan(context, plan);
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
    set_record_workout: { ...rights, set: saveWithMarks },
    instant_workout_complete: {
      ...rights,
      set: (request, context) => {
        const plan = recordFor(context, assigned, request['workout_assign_id']);
        if (plan.record_id) return undefined;
        const date = parseStart(request['assign_date'], context);
        const record = existingRecord(context, plan, date);
        if (record) return complete(context, plan, record);
        const open = openOn(context, { ...plan, date }) ?? plan;
        completeAsPlanned(context, open, date);
        return open.id === plan.id ? undefined : { success: true, completed_date: date };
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
