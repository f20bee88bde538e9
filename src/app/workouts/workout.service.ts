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
import { WorkoutModel, isQzPlan } from './workout.model';

/** A newer plan as its editor saves it, with what says whose it is. */
export interface SavedQzWorkout {
  readonly workout_id?: string;
  /** A client's own copy of the plan. */
  readonly assigned_id?: string;
  readonly is_recurring?: boolean | number;
  readonly edit_workout_template_sync_assigns?: boolean | number;
  /** Clients for whom the plan was changed by hand, and who get it as it is now all the same. */
  readonly sync_adapted_client_ids?: readonly string[];
  readonly [field: string]: unknown;
}

type PlanToRead = Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> & { readonly assign_id?: string };

const NOT_LOADED: Reply = {
  message: WorkoutModel.UPDATE_WORKOUT_REQUEST,
  error: "The exercises of this plan haven't been loaded. Please open it again.",
};

/** The workout plans of the business, of the older and the newer kind, and for whom or what they are meant. */
@Injectable({ providedIn: 'root' })
export class WorkoutService extends AssignedWorkouts {
  readonly #downloads = inject(DownloadService);

  readonly getList = (fields: ServerRecord = {}) => this.hapiGet(WorkoutModel.CODE, fields);
  /** Those without a category when none is given. */
  readonly getWorkoutsInCategory = (service_category_id?: string) =>
    this.hapiGet(ServiceConstants.SERVICE_WORKOUT_REQUEST, { service_category_id }).pipe(
      map((reply) => rowsOf(reply).map((plan) => new WorkoutModel(plan))),
    );
  /** What a plan consists of, or the copy of it that a client or an event has. */
  readonly getExercisesByWorkoutId = (workout_id: string, workout_assign_id?: string, event_id?: string) =>
    this.hapiGet(WorkoutModel.WORKOUT_EXERCISES, {
      get_params: { workout_id, workout_assign_id, event_id },
    }).pipe(map((reply) => rowsOf(reply).map((exercise) => new ExerciseModel(exercise))));
  /** A plan as it is by now with its exercises, or the copy of it that a client has. */
  async findWithDetails({ id, assign_id }: Pick<PlanToRead, 'id' | 'assign_id'>, client_id?: string) {
    const [reply, exercises] = await Promise.all([
      lastValueFrom(assign_id ? this.getAssignedPlans(client_id) : this.getList()),
      lastValueFrom(this.getExercisesByWorkoutId(id, assign_id)),
    ]);
    const isMeant = (plan: PlanToRead) => (assign_id ? plan.assign_id === assign_id : plan.id === id);
    return { ...requireFound(rowsOf<PlanToRead>(reply).find(isMeant), 'workout plan'), exercises };
  }

  /** The clients and events that go by a plan. */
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
    const { workout_id, assigned_id, is_recurring, ...whole } = plan;
    const { edit_workout_template_sync_assigns, sync_adapted_client_ids, ...body } = whole;
    const qzworkout = { ...body, workout_id };
    const request = assigned_id
      ? { assigned_id, is_recurring, qzworkout }
      : workout_id
        ? { edit_workout_template_sync_assigns, sync_adapted_client_ids, qzworkout }
        : plan;
    return this.#changed(this.hapiSet(WorkoutModel.UPDATE_QZ_WORKOUT_REQUEST, request), 'result');
  }

  /** Of either kind. */
  readonly deleteWorkout = ({ id }: WorkoutModel) =>
    this.#changed(this.hapiDelete(WorkoutModel.UPDATE_WORKOUT_REQUEST, id), 'result');
  readonly duplicateWorkout = ({ id, name }: Pick<WorkoutModel, 'id' | 'name'>) =>
    this.#changed(this.hapiSet(WorkoutModel.WORKOUT_DUPLICATE_REQUEST, { id, name }));

  readonly getDownloadWorkoutFile = (plan: PlanToRead) =>
    this.#toFile(plan, 'clientworkout/export', { wid: plan.id, mode: 'pdf' });
  readonly getDownloadQzWorkoutFile = (plan: PlanToRead) =>
    this.#toFile(plan, 'qzworkouts/download-pdf', { workout_id: plan.id });

  /** The PDF of a plan of either kind. "save_pdf" has the service keep it too, for the mail that is sent next. */
  readonly planFile = (plan: PlanToRead, mode: 'pdf' | 'save_pdf' = 'pdf') =>
    isQzPlan(plan)
      ? this.#toFile(plan, 'qzworkouts/export-qz-workout', { workout_id: plan.id, mode })
      : this.getDownloadWorkoutFile(plan);
  readonly downloadPlan = (plan: PlanToRead) => this.#downloads.download(this.planFile(plan), true);

  /** Of a plan that a client has, that client's copy. */
  #toFile({ name, assign_id }: PlanToRead, path: string, asked: Record<string, string>): SharedDocumentModel {
    const query = new URLSearchParams({
      ...asked,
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
