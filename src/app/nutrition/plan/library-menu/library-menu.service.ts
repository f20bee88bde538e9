import { Injectable, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { copyOutline, downloadOutline, trashOutline } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import type { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionService } from '../../nutrition.service';
import { NutritionDuplicateModal } from './nutrition-duplicate.component';

addIcons({ copyOutline, downloadOutline, trashOutline });

interface LibraryResult {
  /** The user wants to remove the plan, which the page then does. */
  readonly isDelete?: true;
  /** The new copy, if the plan was duplicated. */
  readonly duplicatedNutrition?: NutritionPlanModel;
}

/** The action menu for a nutrition plan of the business. */
@Injectable({ providedIn: 'root' })
export class LibraryMenuService {
  readonly #alert = inject(AlertService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);

  /** Resolves to undefined if the plan was neither duplicated nor removed. */
  async open(nutrition: NutritionPlanModel): Promise<LibraryResult | undefined> {
    let result: LibraryResult | undefined;
    const duplicate = async () => {
      result = await this.#modal.openModal(NutritionDuplicateModal, { nutrition });
    };
    const remove = async () => {
      const answer = await this.#alert.ask({
        header: 'Remove nutrition plan',
        message: 'Are you sure you want to remove this nutrition plan?',
        no: 'Close',
        yes: 'Remove forever',
      });
      if (answer === 'yes') result = { isDelete: true };
    };
    await this.#menu.open(nutrition.name, [
      { text: 'Export', icon: 'download-outline', act: () => this.#nutritions.downloadPlan(nutrition) },
      { text: 'Duplicate', icon: 'copy-outline', act: duplicate },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: remove },
    ]);
    return result;
  }
}
