/*
 * Shows the nutrition plans in a searchable list sorted by name, and opens one, or a new one, in a
 * modal. What the modal returns decides what happens to the list: nothing, a reload, or a delete
 * request followed by the removal of one row. The search text lives in the list itself, where the
 * search bar writes it and the template reads it to choose the picture and text for an empty list.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { PlainDirective } from '@core/pipes/plain.directive';
import { sortByName } from '@core/records/objects';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavService } from '@core/utilities/nav.service';
import { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionService } from '../nutrition.service';
import { NutritionDetailsModal } from '../plan/nutrition-details/nutrition-details.component';

// Registers the icon when the module loads, so that the template can use it by its name
// "chevron-forward".
addIcons({ chevronForward });

/** The nutrition plans of the business. */
@Component({
  selector: 'app-nutrition-planner',
  imports: [IonIcon, ListFrameComponent, PageHeaderComponent, PlainDirective, SearchBarComponent],
  template: `
    <app-page-header title="Nutrition Planner" [back]="back">
      <app-search-bar slot="below" [(text)]="list.text" />
    </app-page-header>
    <app-list-frame
      skeleton="line"
      [list]="list"
      [picture]="list.text() ? '' : 'assets/img/client_nutritions_empty.svg'"
      [text]="list.text() ? 'No nutrition plans found' : 'You have no nutrition plans'"
      [refresh]="refresh"
      action="New nutrition plan"
      (add)="open()"
    >
      @for (plan of list.rows(); track plan.id) {
        <button type="button" class="row plain" (click)="open(plan)">
          <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
          <ion-icon class="row-icon" name="chevron-forward" />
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
  readonly #nav = inject(NavService);
  readonly #nutritions = inject(NutritionService);
  readonly #writes = inject(WriteService);

  protected readonly list = new PagedList({
    load: () => this.#nutritions.getAll(),
    record: NutritionPlanModel,
    textOf: ({ name }) => name,
    arrange: (plans) => sortByName(plans, ({ name }) => name),
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  /**
   * An arrow function, as the header gets it as an input and calls it without this page as its
   * receiver. The same goes for refresh.
   */
  protected readonly back = (): unknown => this.#nav.navigateBack('/tabs/clients');

  protected readonly refresh = (): Promise<void> => {
    // A refresh also ends the search, so an empty list is then described as having no plans rather
    // than no matches.
    this.list.text.set('');
    return this.list.refresh();
  };

  protected async open(nutrition?: NutritionPlanModel): Promise<void> {
    // A tapped plan opens as a preview. The action for a new plan passes none, so isPreview is
    // false.
    const inputs = { nutrition, isPreview: Boolean(nutrition) };
    const result = await this.#modal.openModal(NutritionDetailsModal, inputs);
    // Deleting is left to this page, and must be checked before the general case below, which
    // would only reload the list. Closing the modal without a result changes nothing and keeps the
    // search.
    if (nutrition && result?.isDelete) return this.#remove(nutrition);
    if (!result) return;
    // Clear the search, as a renamed plan might not match it.
    this.list.text.set('');
    await this.list.reload();
  }

  async #remove(nutrition: NutritionPlanModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      send: () => this.#nutritions.deleteNutrition(nutrition.id),
      rule: 'result',
      ok: 'Nutrition plan removed',
      refused: 'An error occurred. Please try again',
    });
    // Takes out the one row without loading the list again. If the write didn't succeed, the row
    // stays.
    if (removed) this.list.dropRow(nutrition);
  }
}
