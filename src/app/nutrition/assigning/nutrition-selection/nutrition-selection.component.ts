/*
 * Lists the plans of the business in a modal and closes with the one that is tapped. A paged list
 * loads the plans, filters them by the text of the search bar and arranges them with the current
 * selection in front. New plans can be added from here in a details modal, after which the list
 * loads again.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionService } from '../../nutrition.service';
import { NutritionDetailsModal } from '../../plan/nutrition-details/nutrition-details.component';

addIcons({ checkmarkOutline });

/** Selects a plan of the business. The current selection comes first. */
@Component({
  selector: 'app-nutrition-selection',
  imports: [IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <app-modal-frame title="Nutrition selection" [isBare]="true">
      <app-search-bar slot="below" [(text)]="list.text" />
      <app-list-frame
        skeleton="line"
        picture="assets/img/client_workouts_empty.svg"
        text="No nutrition plans found"
        action="New nutrition plan"
        moreText="Loading more workouts..."
        [list]="list"
        [hasButton]="false"
        (add)="add()"
      >
        @for (plan of list.rows(); track plan.id) {
          @let isChosen = plan.id === selectedNutritionId();
          <button type="button" class="row plain" [class.active]="isChosen" (click)="choose(plan)">
            <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
            @if (isChosen) {
              <ion-icon class="row-chosen" name="checkmark-outline" aria-label="Selected" />
            }
          </button>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class NutritionSelection {
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);
  readonly handle = injectModal<{ readonly selectedNutrition: NutritionPlanModel }>();

  /**
   * Undefined when nothing is selected yet; no row is then marked.
   */
  readonly selectedNutritionId = input<string>();
  protected readonly list = new PagedList({
    load: () => this.#nutritions.getAll(),
    record: NutritionPlanModel,
    textOf: ({ name }) => name,
    // Reads the selection when it runs, as the input is not yet set while the class is
    // constructed.
    arrange: (plans) => {
      // Gives 0 for the selected plan and 1 for the others, so the selected one sorts first.
      const isOther = ({ id }: NutritionPlanModel) => Number(id !== this.selectedNutritionId());
      // The sort is stable and returns a new array: with 5 selected, the ids 3, 5, 8 become 5, 3,
      // 8. Without a match the order stays as it was.
      return plans.toSorted((a, b) => isOther(a) - isOther(b));
    },
  });

  constructor() {
    // A constructor cannot wait, so the list fills in after the modal is created.
    void this.list.enter();
  }

  protected choose(selectedNutrition: NutritionPlanModel): void {
    void this.handle.dismiss({ selectedNutrition });
  }

  protected async add(): Promise<void> {
    // A details modal closed without a result changes nothing here. A new plan is not selected by
    // itself; it has to be tapped in the reloaded list.
    if (await this.#modal.openModal(NutritionDetailsModal)) await this.list.reload();
  }
}
