import { Injectable, inject } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { type ModalResult, ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { isQzPlan } from '../workout.model';
import type { Act, PlanPreview, PreviewedPlan } from './plan-preview';

/** What the preview of a client's plan is told: whose it is, and what its page does with it. */
interface Previewed {
  readonly workout: PreviewedPlan;
  readonly date?: number;
  readonly client?: ClientModel;
  readonly hideAllActions?: boolean;
  /** Only newer plans are changed for one client. */
  readonly openEdit?: Act;
  readonly openUnassignConfirmation?: Act;
  readonly openActiveOrArchiveConfirmation?: Act;
  readonly openWorkoutEmailToClientModal?: Act;
}

/** Opens the preview of a plan that a client or an event has. That of its kind is loaded with the first one. */
@Injectable({ providedIn: 'root' })
export class PlanPreviews {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  async open({ openEdit, ...previewed }: Previewed): Promise<ModalResult<PlanPreview<object>> | undefined> {
    const inputs = { ...previewed, isClientView: true };
    if (isQzPlan(previewed.workout)) {
      const { QzWorkoutPlanPreviewModal } = await this.#loader.duringVisit(
        () => import('./qz-workout-plan-preview.component'),
      );
      return this.#modal.openModal(QzWorkoutPlanPreviewModal, { ...inputs, openEdit });
    }
    const { WorkoutPreviewModal } = await this.#loader.duringVisit(
      () => import('../older/workout-preview/workout-preview.component'),
    );
    return this.#modal.openModal(WorkoutPreviewModal, inputs);
  }
}
