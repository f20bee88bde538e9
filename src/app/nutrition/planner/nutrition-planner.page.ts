import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionService } from '../nutrition.service';
import { NutritionDetailsModal } from '../plan/nutrition-details/nutrition-details.component';

addIcons({ chevronForward });

/** The nutrition plans of the business. */
@Component({
  selector: 'app-nutrition-planner',
  imports: [IonIcon, ListFrameComponent, PageHeaderComponent, PlainDirective, SearchBarComponent],
  template: `
    <app-page-header title="Nutrition Planner">
      <app-search-bar slot="below" [(text)]="list.text" />
    </app-page-header>
    <app-list-frame
      [list]="list"
      picture="assets/img/client_nutritions_empty.svg"
      text="You have no nutrition plans"
      action="New nutrition plan"
      (add)="open()"
    >
      @for (plan of list.rows(); track plan.id) {
        <button type="button" class="row plain" (click)="open(plan)">
          <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
          <ion-icon class="row-sign" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
  styles: `
    .row {
      min-height: 52px;
    }
  `,
})
export default class NutritionPlannerPage extends BasePage {
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);

  protected readonly list = new PagedList({
    load: () => this.#nutritions.getAll(),
    record: NutritionPlanModel,
    textOf: ({ name }) => name,
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async open(nutrition?: NutritionPlanModel): Promise<void> {
    const inputs = { nutrition, isPreview: Boolean(nutrition) };
    const result = await this.#modal.openModal(NutritionDetailsModal, inputs);
    if (result?.isUpdate) await this.list.reload();
  }
}
