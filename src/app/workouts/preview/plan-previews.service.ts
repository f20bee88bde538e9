import { Injectable, inject } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { type ModalResult, ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { isQzPlan } from '../workout.model';
import type { Act, PlanPreview, PreviewedPlan } from './plan-preview';

/** The client of a previewed plan, and the page's actions for it. */
interface Previewed {
  readonly workout: PreviewedPlan;
  readonly date?: number;
  readonly client?: ClientModel;
  readonly hideAllActions?: boolean;
  /** Only newer plans can be changed for one client. */
  readonly openEdit?: Act;
  readonly openUnassignConfirmation?: Act;
  readonly openActiveOrArchiveConfirmation?: Act;
  readonly openWorkoutEmailToClientModal?: Act;
}

/** Opens the preview of a client's or event's plan. The component is loaded on first use. */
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
