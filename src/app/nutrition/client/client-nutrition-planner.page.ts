/*
 * Shows the plans of the signed-in client by tab, for reading only. The days object holds the
 * tabs, the chosen tab and the list, and the header and the list component both work on it.
 * Entering the page enters that list, and tapping a plan opens its preview.
 */
import { Component, inject } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NutritionDays } from '../days/nutrition-days';
import { NutritionDaysComponent } from '../days/nutrition-days.component';
import type { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionDetailsModal } from '../plan/nutrition-details/nutrition-details.component';

/** The signed-in client's nutrition plans. */
@Component({
  selector: 'app-client-nutrition-planner',
  imports: [NutritionDaysComponent, PageHeaderComponent, SegmentComponent],
  template: `
    <app-page-header title="Nutrition Plans">
      <app-segment slot="below" [options]="days.tabs" [chosen]="days.tab()" (pick)="days.show($event)" />
    </app-page-header>
    <app-nutrition-days
      [days]="days"
      [text]="'No ' + days.tab() + ' nutrition plans assigned'"
      (openPlan)="open($event)"
    />
  `,
})
export default class ClientNutritionPlannerPage extends BasePage {
  readonly #modal = inject(ModalService);
  /**
   * Made without a client id, unlike on the trainer's page, which passes a function for it.
   */
  protected readonly days = new NutritionDays();

  constructor() {
    super();
    this.enterOnReturn();
  }

  ngOnEnter(): Promise<void> {
    // The promise is returned so that the caller can wait for the list.
    return this.days.list.enter();
  }

  protected open(nutrition: NutritionPlanModel): void {
    // The result is not used: the preview is opened without editing, so the list is not reloaded
    // afterwards.
    void this.#modal.openModal(NutritionDetailsModal, { nutrition, isPreview: true, noEdit: true });
  }
}
