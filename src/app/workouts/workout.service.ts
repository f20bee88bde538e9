import { Injectable } from '@angular/core';
import { environment } from '@environment';
import { type Observable, map, of, tap } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { type DoneRule, outcome } from '@core/data/outcome';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { AssignedWorkouts } from './assigned-workouts';
import { ExerciseModel } from './library/exercise.model';
import { toSavedExercises } from './plan-exercise';
import { WorkoutModel } from './workout.model';

/** A newer plan as its editor saves it, with what says whose it is. */
export interface SavedQzWorkout {
  readonly workout_id?: string;
  /** A client's own copy of the plan. */
  readonly assigned_id?: string;
  readonly is_recurring?: boolean | number;
  readonly edit_workout_template_sync_assigns?: boolean | number;
  readonly [field: string]: unknown;
}

const NOT_LOADED: Reply = {
  message: WorkoutModel.UPDATE_WORKOUT_REQUEST,
  error: "The exercises of this plan haven't been loaded. Please open it again.",
};

/** The workout plans of the business, of the older and the newer kind, and for whom or what they are meant. */
@Injectable({ providedIn: 'root' })
export class WorkoutService extends AssignedWorkouts {
  readonly getList = (fields: ServerRecord = {}) => this.hapiGet(WorkoutModel.CODE, fields);
  /** Those without a category when none is given. */
  readonly getWorkoutsInCategory = (service_category_id?: string) =>
    this.hapiGet(ServiceConstants.SERVICE_WORKOUT_REQUEST, { service_category_id }).pipe(
      map((reply) => rowsOf(reply).map((plan) => new WorkoutModel(plan))),
    );
  readonly getExercisesByWorkoutId = (workout_id: string) =>
    this.hapiGet(WorkoutModel.WORKOUT_EXERCISES, { get_params: { workout_id } }).pipe(
      map((reply) => rowsOf(reply).map((exercise) => new ExerciseModel(exercise))),
    );
  /** The clients and events that go by a plan. */
  readonly getWorkoutAssignList = (workout_id: string) =>
    this.hapiGet(WorkoutModel.WORKOUT_ASSIGN_LIST, { get_params: { workout_id } }).pipe(
      map((reply) => {
        const { clients_assigned, events_assigned } = payloadOf<ServerRecord>(reply);
        return {
          clients_assigned: entriesOf(clients_assigned).map(([client_id, client]) => ({
            client_id,
            ...(client as object),
          })),
          events_assigned: entriesOf(events_assigned).map(([event_id, name]) => ({
            event_id,
            event_name: String(name),
          })),
        };
      }),
    );

  readonly updateOrCreate = (plan: object) =>
    this.#changed(this.hapiSet(WorkoutModel.UPDATE_WORKOUT_REQUEST, plan));

  /** Saves an older plan, with `isSynced` also for those who have it already. */
  updateWorkout(plan: WorkoutModel, isSynced = false): Observable<Reply> {
    const { id, name, exercises, service_category_id } = plan;
    // It would take away all that were never read.
    if (!Array.isArray(exercises)) return of(NOT_LOADED);
    return this.updateOrCreate({
      id,
      name,
      exercises: toSavedExercises(exercises),
      service_category_id: service_category_id || undefined,
      edit_workout_template_sync_assigns: Number(isSynced),
    });
  }

  /** Saves a newer plan: a client's copy, one that is there, or a new one. */
  updateOrCreateQz(plan: SavedQzWorkout): Observable<Reply> {
    const { workout_id, assigned_id, is_recurring, edit_workout_template_sync_assigns, ...body } = plan;
    const qzworkout = { ...body, workout_id };
    const request = assigned_id
      ? { assigned_id, is_recurring, qzworkout }
      : workout_id
        ? { edit_workout_template_sync_assigns, qzworkout }
        : plan;
    return this.#changed(this.hapiSet(WorkoutModel.UPDATE_QZ_WORKOUT_REQUEST, request), 'result');
  }

  /** Of either kind. */
  readonly deleteWorkout = ({ id }: WorkoutModel) =>
    this.#changed(this.hapiDelete(WorkoutModel.UPDATE_WORKOUT_REQUEST, id), 'result');
  readonly duplicateWorkout = ({ id, name }: Pick<WorkoutModel, 'id' | 'name'>) =>
    this.#changed(this.hapiSet(WorkoutModel.WORKOUT_DUPLICATE_REQUEST, { id, name }));

  readonly getDownloadWorkoutFile = (plan: WorkoutModel) =>
    toFile(
      plan,
      `/pts/clientworkout/export/?wid=${encodeURIComponent(plan.id)}&mode=pdf&hapi_token=${this.storage.getToken() ?? ''}`,
    );
  readonly getDownloadQzWorkoutFile = (plan: WorkoutModel) =>
    toFile(plan, `/pts/qzworkouts/download-pdf/?workout_id=${encodeURIComponent(plan.id)}`);

  /** The phone's list of plans is no longer what the service has. */
  #changed(reply: Observable<Reply>, rule?: DoneRule): Observable<Reply> {
    return reply.pipe(
      tap((answer) => {
        if (outcome(answer, rule).done) void this.refreshStorage();
      }),
    );
  }
}

const entriesOf = (map: unknown): readonly (readonly [string, unknown])[] =>
  map && typeof map === 'object' && !Array.isArray(map) ? Object.entries(map) : [];

function toFile({ name }: WorkoutModel, path: string): SharedDocumentModel {
  const fullName = `workout ${name}.pdf`;
  const address = environment.BASE_URL + path;
  return new SharedDocumentModel({
    fullName,
    public_filename: fullName,
    extension: 'pdf',
    original_file: address,
    web_path: address,
  });
}
