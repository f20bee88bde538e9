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

/** Asks before a plan is saved for whom its changes are. Nothing comes back when the user would rather not save. */
@Injectable({ providedIn: 'root' })
export class PlanScopeService {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);

  /** The copy that a client has: this day alone, or the later ones too. */
  async ofClient(nutrition: NutritionPlanModel, client: ClientModel): Promise<PlanScope | null> {
    const inputs = { nutrition, client };
    const answer = await this.#modal.openModal(UpdateRecurringNutrition, inputs, 'modal-popup');
    return answer?.isConfirm ? { cid: client.id, isRecurring: answer.isRecurring } : null;
  }

  /** A plan of the business: those who have it on days to come are named, and can get the changes too. */
  async ofBusiness({ id }: NutritionPlanModel): Promise<PlanScope | null> {
    const read = lastValueFrom(this.#nutritions.getNutritionDetails(id));
    // Why a plan can't be read any more is told when it is saved.
    const found = await this.#loader.during(() => read.catch(() => null));
    const clients_assigned = found?.clients_assigned ?? [];
    if (!clients_assigned.length) return {};
    const answer = await this.#modal.openModal(
      SaveConfirmNewAssignments,
      {
        title: 'Save nutrition plan',
        text: 'These clients have this plan on days to come. Would you like to change theirs too? What was changed for one of them stays.',
        assignsList: { clients_assigned, events_assigned: [] },
      },
      'modal-popup',
    );
    return answer ? { isForHolders: answer.newAssignOnly } : null;
  }
}
