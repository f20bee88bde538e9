import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { SaveConfirmNewAssignments } from '@app/workouts/builder/save-confirm-new-assignments/save-confirm-new-assignments.component';
import { UpdateRecurringNutrition } from '../assigned/recurring-nutrition/update-recurring-nutrition.component';
import type { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionService } from '../nutrition.service';
import type { PlanScope } from './plan-form';

/** Asks who should get the changes before a plan is saved. Resolves to null if the user cancels. */
@Injectable({ providedIn: 'root' })
export class PlanScopeService {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);

  /** For a client's copy: only this day, or the later ones too. */
  async ofClient(nutrition: NutritionPlanModel, client: ClientModel): Promise<PlanScope | null> {
    const inputs = { nutrition, client };
    const answer = await this.#modal.openModal(UpdateRecurringNutrition, inputs, 'modal-popup');
    return answer?.isConfirm ? { cid: client.id, isRecurring: answer.isRecurring } : null;
  }

  /** For a plan of the business: lists the clients who have it on upcoming days, who can get the changes too. */
  async ofBusiness({ id }: NutritionPlanModel): Promise<PlanScope | null> {
    const { clients_assigned = [] } = await this.#loader.duringVisit(() =>
      lastValueFrom(this.#nutritions.getNutritionDetails(id)),
    );
    if (!clients_assigned.length) return {};
    const answer = await this.#modal.openModal(
      SaveConfirmNewAssignments,
      {
        title: 'Save nutrition plan',
        text: 'These clients have this plan on upcoming days. Would you like to update theirs too? Changes made for individual clients will be kept.',
        assignsList: { clients_assigned, events_assigned: [] },
      },
      'modal-popup',
    );
    return answer ? { updatesAssigned: answer.newAssignOnly } : null;
  }
}
