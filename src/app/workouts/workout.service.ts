import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom, map, of, tap } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { requireFound } from '@core/data/merge.service';
import { type DoneRule, outcome } from '@core/data/outcome';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { DownloadService } from '@core/device/download.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { environment } from '@environment';
import type { AdaptedDay } from './assigned-plan';
import { AssignedWorkouts } from './assigned-workouts';
import { ExerciseModel } from './library/exercise.model';
import { toSavedExercises } from './plan-exercise';
import type { ANOTHER } from './recording/moved-record';
import { WorkoutModel, isQzPlan } from './workout.model';

/** A newer plan to save. */
export interface SavedQzWorkout {
  readonly workout_id?: string;
  /** Set to save a client's own copy. */
  readonly assigned_id?: string;
  readonly is_recurring?: boolean | number;
  readonly edit_workout_template_sync_assigns?: boolean | number;
  /** Clients whose own changes are replaced by the new version. */
  readonly sync_adapted_client_ids?: readonly string[];
  readonly [field: string]: unknown;
}

type PlanRef = Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> & { readonly assign_id?: string };

const NOT_LOADED: Reply = {
  message: WorkoutModel.UPDATE_WORKOUT_REQUEST,
  error: "This plan's exercises didn't load. Please open it again.",
};

/** The business's workout plans from both editors, and who has them. */
@Injectable({ providedIn: 'root' })
export class WorkoutService extends AssignedWorkouts {
  readonly #downloads = inject(DownloadService);

  readonly getList = (fields: ServerRecord = {}) => this.hapiGet(WorkoutModel.CODE, fields);
  /** Without an id, the plans that have no category. */
  readonly getWorkoutsInCategory = (service_category_id?: string) =>
    this.hapiGet(ServiceConstants.SERVICE_WORKOUT_REQUEST, { service_category_id }).pipe(
      map((reply) => rowsOf(reply).map((plan) => new WorkoutModel(plan))),
    );
  /**
   * The exercises of a plan, or of a client's or event's copy of it. A recorded copy has those that were done, unless
   * `fields` asks for another workout.
   */
  readonly getExercisesByWorkoutId = (
    workout_id: string,
    workout_assign_id?: string,
    event_id?: string,
    fields?: typeof ANOTHER,
  ) =>
    this.hapiGet(WorkoutModel.WORKOUT_EXERCISES, {
      get_params: { workout_id, workout_assign_id, event_id, ...fields },
    }).pipe(map((reply) => rowsOf(reply).map((exercise) => new ExerciseModel(exercise))));
  /** The latest version of a plan with its exercises, or of a client's copy of it. */
  async findWithDetails({ id, assign_id }: Pick<PlanRef, 'id' | 'assign_id'>, client_id?: string) {
    const [reply, exercises] = await Promise.all([
      lastValueFrom(assign_id ? this.getAssignedPlans(client_id) : this.getList()),
      lastValueFrom(this.getExercisesByWorkoutId(id, assign_id)),
    ]);
    const isMatch = (plan: PlanRef) => (assign_id ? plan.assign_id === assign_id : plan.id === id);
    return { ...requireFound(rowsOf<PlanRef>(reply).find(isMatch), 'workout plan'), exercises };
  }

  /** The clients and events that have a plan. */
  readonly getWorkoutAssignList = (workout_id: string) =>
    this.hapiGet(WorkoutModel.WORKOUT_ASSIGN_LIST, { get_params: { workout_id } }).pipe(
      map((reply) => {
        const { clients_assigned, events_assigned, adapted_days } = payloadOf<ServerRecord>(reply);
        return {
          clients_assigned: entriesOf(clients_assigned).map(([client_id, client]) => ({
            client_id,
            ...(client as object),
          })),
          events_assigned: entriesOf(events_assigned).map(([event_id, name]) => ({
            event_id,
            event_name: String(name),
          })),
          adapted_days: (Array.isArray(adapted_days) ? adapted_days : []) as readonly AdaptedDay[],
        };
      }),
    );

  readonly updateOrCreate = (plan: object) =>
    this.#refreshAfter(this.hapiSet(WorkoutModel.UPDATE_WORKOUT_REQUEST, plan));

  /** Saves an older plan. `isSynced` also updates the copies of clients and events. */
  updateWorkout(plan: WorkoutModel, isSynced = false): Observable<Reply> {
    const { id, name, exercises, service_category_id } = plan;
    // Saving would delete the exercises that weren't loaded.
    if (!Array.isArray(exercises)) return of(NOT_LOADED);
    return this.updateOrCreate({
      id,
      name,
      exercises: toSavedExercises(exercises),
      service_category_id: service_category_id || undefined,
      edit_workout_template_sync_assigns: Number(isSynced),
    });
  }

  /** Saves a newer plan: a client's copy, an existing plan or a new one. */
  updateOrCreateQz(plan: SavedQzWorkout): Observable<Reply> {
    return this.#refreshAfter(
      this.hapiSet(WorkoutModel.UPDATE_QZ_WORKOUT_REQUEST, requestFor(plan)),
      'result',
    );
  }

  /** Deletes an older or newer plan. */
  readonly deleteWorkout = ({ id }: WorkoutModel) =>
    this.#refreshAfter(this.hapiDelete(WorkoutModel.UPDATE_WORKOUT_REQUEST, id), 'result');
  readonly duplicateWorkout = ({ id, name }: Pick<WorkoutModel, 'id' | 'name'>) =>
    this.#refreshAfter(this.hapiSet(WorkoutModel.WORKOUT_DUPLICATE_REQUEST, { id, name }));

  readonly getDownloadWorkoutFile = (plan: PlanRef) =>
    this.#toFile(plan, 'clientworkout/export', { wid: plan.id, mode: 'pdf' });
  readonly getDownloadQzWorkoutFile = (plan: PlanRef) =>
    this.#toFile(plan, 'qzworkouts/download-pdf', { workout_id: plan.id });

  /** The PDF of a plan. With "save_pdf", the service also stores it for the next email. */
  readonly planFile = (plan: PlanRef, mode: 'pdf' | 'save_pdf' = 'pdf') =>
    isQzPlan(plan)
      ? this.#toFile(plan, 'qzworkouts/export-qz-workout', { workout_id: plan.id, mode })
      : this.getDownloadWorkoutFile(plan);
  readonly downloadPlan = (plan: PlanRef) => this.#downloads.download(this.planFile(plan), true);

  /** Exports the client's copy if `assign_id` is set. */
  #toFile({ name, assign_id }: PlanRef, path: string, params: Record<string, string>): SharedDocumentModel {
    const query = new URLSearchParams({
      ...params,
      ...(assign_id && { workout_assign_id: assign_id }),
      hapi_token: this.storage.getToken() ?? '',
    });
    const fullName = `workout ${name}.pdf`;
    const address = `${environment.BASE_URL}/pts/${path}/?${query}`;
    return new SharedDocumentModel({
      fullName,
      public_filename: fullName,
      extension: 'pdf',
      original_file: address,
      web_path: address,
    });
  }

  /** Reloads the plans stored on the phone after a successful change. */
  #refreshAfter(reply: Observable<Reply>, rule?: DoneRule): Observable<Reply> {
    return reply.pipe(
      tap((answer) => {
        if (outcome(answer, rule).done) void this.refreshStorage();
      }),
    );
  }
}

function requestFor(plan: SavedQzWorkout): object {
  const { workout_id, assigned_id, is_recurring, ...template } = plan;
  const { edit_workout_template_sync_assigns, sync_adapted_client_ids, ...body } = template;
  const qzworkout = { ...body, workout_id };
  if (assigned_id) return { assigned_id, is_recurring, qzworkout };
  if (workout_id) return { edit_workout_template_sync_assigns, sync_adapted_client_ids, qzworkout };
  return plan;
}

const entriesOf = (map: unknown): readonly (readonly [string, unknown])[] =>
  map && typeof map === 'object' && !Array.isArray(map) ? Object.entries(map) : [];
