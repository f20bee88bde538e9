/*
 * Carries out what a trainer can do with one client's plan: edit, email, archive or restore, and
 * remove. Each action opens its modal or sends its write, and reports back only through its
 * result, so reloading a list is up to the caller. The editor and the email modal are imported on
 * demand, which keeps their code out of the initial load.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import type { PreviewedPlan } from '../preview/plan-preview';
import { TrainingService } from '../training.service';
import type { PlanDayItem } from '../workout-days/day-items';
import { WorkoutService } from '../workout.service';
import { RemoveRecurringWorkout } from './remove-recurring-workout.component';

const FAILED = 'An error occurred. Please try again';

/** A trainer's actions for a client's plan. Those that change it return whether they did. */
@Injectable({ providedIn: 'root' })
export class ClientPlanActions {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #training = inject(TrainingService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  /** Edits the client's own copy. `workout` includes its exercises. */
  async edit(workout: PreviewedPlan, client: ClientModel): Promise<boolean> {
    const { QzWorkoutPlanCreateModal } = await this.#loader.duringVisit(
      () => import('../builder/qz-workout-plan-create/qz-workout-plan-create.component'),
    );
    // Any truthy result of the editor counts as a change.
    return Boolean(
      await this.#modal.openModal(QzWorkoutPlanCreateModal, { workout, assigned: true, client }),
    );
  }

  async email(workout: PlanDayItem, client: ClientModel): Promise<void> {
    // The template and the modal's code load side by side, and a failure of either rejects both.
    const [emailTemplate, { WorkoutEmailToClientModal }] = await this.#loader.duringVisit(() =>
      Promise.all([
        lastValueFrom(this.#workouts.getClientWorkoutEmail(client.id, workout.id, workout.assign_id)),
        import('./workout-email/workout-email.component'),
      ]),
    );
    if (emailTemplate)
      await this.#modal.openModal(WorkoutEmailToClientModal, { workout, client, emailTemplate });
  }

  async archiveOrRestore(workout: PlanDayItem, { id, shownName }: ClientModel): Promise<boolean> {
    // The direction follows from the plan's present state: an active one is archived, any other is
    // restored. The question, the request and the success text all depend on this one value.
    const isRestored = !isTrue(workout.is_active);
    const question = isRestored
      ? markup`Are you sure you want to restore this Workout for ${shownName} and move to 'Active' tab?`
      : markup`Are you sure you want to archive this Workout for ${shownName}?`;
    const done = await this.#writes.runWrite({
      ask: { message: question },
      send: () =>
        this.#workouts.manage(isRestored ? 'restore_from_history' : 'to_history', workout.id, 'client', {
          client_id: id,
          workout_assign_id: workout.assign_id,
        }),
      ok: `Workout ${isRestored ? 'restored' : 'archived'}`,
      refused: FAILED,
    });
    // Only null means that nothing was done. Testing for truthiness would misread an empty but
    // successful reply.
    return done !== null;
  }

  async remove(workout: PlanDayItem, client: ClientModel): Promise<boolean> {
    const answer = await this.#modal.openModal(RemoveRecurringWorkout, { workout, client }, 'modal-popup');
    // Covers a no as well as a modal closed without a result.
    if (!answer?.isConfirm) return false;
    const plan = { client_id: client.id, workout_id: workout.id, workout_assign_id: workout.assign_id };
    const removed = await this.#writes.runWrite({
      // A plan with a day is deleted as a training item for that date, with '1' if later days of
      // the series go too and '0' if not. One without a day is unassigned by another call, and the
      // recurring answer is not sent.
      send: () =>
        workout.day
          ? this.#training.deleteTrainingItem({
              ...plan,
              assigned_date: workout.day,
              is_recurring_deletion: answer.isDeleteRecurring ? '1' : '0',
            })
          : this.#workouts.unAssignUnscheduledWorkout(plan),
      ok: 'Workout removed',
      refused: FAILED,
    });
    return removed !== null;
  }
}
