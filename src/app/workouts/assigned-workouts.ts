import { type Observable, map, tap } from 'rxjs';
import { ClientConstants } from '@core/constants/client.constants';
import { CachedList } from '@core/data/cached-list';
import { outcome } from '@core/data/outcome';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { clientSummary } from '@app/finances/finances.state';
import { WorkoutModel } from './workout.model';

/** Assigns workout plans to clients and events, and records what clients have done. */
export abstract class AssignedWorkouts extends CachedList<WorkoutModel> {
  protected readonly code = WorkoutModel.CODE;
  protected readonly record = WorkoutModel;

  /** Sets the plans of an event or of clients, depending on `type`. */
  readonly assign = (workout_ids: readonly string[], type: string, fields: ServerRecord) =>
    this.#refreshSummary(this.hapiSet(WorkoutModel.ASSIGN_WORKOUT_REQUEST, { workout_ids, type, ...fields }));
  readonly setWorkoutRecurring = (request: object) =>
    this.#refreshSummary(this.hapiSet(WorkoutModel.WORKOUT_RECURRING, request));
  readonly manage = (
    mode: string,
    workout_id: string | undefined,
    type: string | undefined,
    fields: ServerRecord,
  ) => this.hapiSet(WorkoutModel.MANAGE_WORKOUT_REQUEST, { mode, workout_id, type, ...fields });
  readonly unAssignUnscheduledWorkout = ({
    workout_id,
    ...fields
  }: {
    readonly client_id: string;
    readonly workout_id: string;
    readonly workout_assign_id?: string;
  }) => this.manage('unassign', workout_id, 'client', fields);
  /** The default text for emailing a client a plan. */
  readonly getClientWorkoutEmail = (client_id: string, workout_id: string, workout_assign_id: string) =>
    this.hapiGet(ClientConstants.GET_CLIENT_WORKOUT_EMAIL_REQUEST, {
      client_id,
      workout_id,
      workout_assign_id,
    }).pipe(map((reply) => payloadOf<{ readonly email_body?: string }>(reply).email_body ?? ''));
  /** A client's past and upcoming plans. Without an id, the signed-in client's. */
  readonly getAssignedPlans = (client_id?: string) =>
    this.hapiGet(ClientConstants.GET_CLIENT_WORKOUTS_REQUEST, { client_id });
  readonly getClientWorkouts = (fields: ServerRecord = {}) =>
    this.hapiGet(WorkoutModel.OWN_WORKOUTS_REQUEST, fields);

  readonly getClientsAssigned = (workout_id: string) =>
    this.hapiGet(WorkoutModel.WORKOUT_CLIENTS_ASSIGNED_REQUEST, { workout_id });
  /** The default text for telling clients about a new plan. */
  readonly getWorkoutClientsAssignedEmail = () =>
    this.hapiGet(WorkoutModel.WORKOUT_CLIENTS_ASSIGNED_EMAIL_REQUEST, { assigned_days: [] });
  readonly setWorkoutClientsAssignedEmail = (
    workout_id: string,
    client_ids: readonly string[],
    body: string,
  ) =>
    this.hapiSet(WorkoutModel.WORKOUT_CLIENTS_ASSIGNED_EMAIL_REQUEST, {
      client_ids,
      workout_id,
      body,
      assigned_days: {},
    });
  /** Emails a plan to clients who have just got it ("newly"), or to all who have it ("all"). */
  readonly setEmailMass = (request: {
    readonly mode: 'newly' | 'all';
    readonly workout_id: string;
    readonly clients: readonly string[];
    readonly body: string;
  }) =>
    this.hapiSet(WorkoutModel.MANAGE_WORKOUT_REQUEST, {
      mode: 'emailing_mass',
      emailing_mass_mode: request.mode,
      workout_id: Number(request.workout_id),
      clients: request.clients.map(Number),
      body: request.body,
    });

  readonly instantWorkoutComplete = (request: {
    readonly workout_assign_id: string;
    readonly assign_date: string;
  }) => this.hapiSet(WorkoutModel.INSTANT_WORKOUT_COMPLETE, request);
  readonly undoCompletedWorkout = (workout_assign_id: string, completed_record_id: string) =>
    this.hapiSet(WorkoutModel.UNDO_WORKOUT_COMPLETION, {
      workout_assign_id: Number(workout_assign_id),
      completed_record_id: Number(completed_record_id),
    });
  /** Which exercises of an assigned plan were completed or missed. */
  readonly getCompleteExData = (workout_assign_id: string) =>
    this.hapiGet(WorkoutModel.COMPLETE_EX_DATA, { get_params: { workout_assign_id } }).pipe(
      map((reply) => rowsOf<CompletedExercise>(reply)),
    );
  readonly setCompleteExData = (workout_assign_id: string, exercises: readonly CompletedExercise[]) =>
    this.hapiSet(WorkoutModel.COMPLETE_EX_DATA, {
      workout_assign_id,
      [WorkoutModel.COMPLETE_EX_DATA]: exercises,
    });
  readonly saveRecordWorkout = (record: object) => this.hapiSet(WorkoutModel.RECORD_WORKOUT_REQUEST, record);
  /** The latest values, or the latest from before a day, if given. */
  readonly getClientPreviousRecords = (client_id: string, workout_id: string, before = '') =>
    this.hapiGet(ClientConstants.GET_PREVIOUS_RECORD_REQUEST, {
      get_params: { client_id, workout_id, ...(before && { before }) },
    }).pipe(map((reply) => payloadOf<ServerRecord>(reply)));
  readonly getWorkoutGraphData = (client_id: string, workout_id: string) =>
    this.hapiGet(WorkoutModel.GRAPHS_DATA_REQUEST, { get_params: { client_id, workout_id } }).pipe(
      map((reply) => payloadOf<ServerRecord>(reply)),
    );

  /** A client's rest days. Without an id, the signed-in client's. */
  readonly getWorkoutTrainingRestDay = (client_id?: string) =>
    this.hapiGet(WorkoutModel.TRAINING_REST_DAYS, client_id ? { get_params: { client_id } } : {});
  readonly addRestDay = (client_id: string, rest_day_date: string) =>
    this.hapiSet(WorkoutModel.TRAINING_REST_DAY, { client_id, rest_day_date });
  readonly shiftRestDay = (rest_day_id: string, shift_date: string) =>
    this.hapiSet(WorkoutModel.TRAINING_REST_DAY, { shift_date, rest_day_id });
  readonly removeRestDay = (id: string) => this.hapiDelete(WorkoutModel.TRAINING_REST_DAY, id);
  /** Moves an assigned workout or nutrition plan to another day. */
  readonly shiftTrainingItem = (request: object) => this.hapiSet(WorkoutModel.SHIFT_TRAINING_ITEM, request);

  /** Reloads the summary of the open client, which counts upcoming workouts. */
  #refreshSummary(reply: Observable<Reply>): Observable<Reply> {
    return reply.pipe(
      tap((answer) => {
        if (outcome(answer).done) this.state.markStale(this.state.of(clientSummary));
      }),
    );
  }
}

export interface CompletedExercise {
  readonly exercise_id: string;
  readonly status: 'completed' | 'missed';
  readonly batch_id?: string | number;
}
