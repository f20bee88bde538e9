/*
 * Shows the open client's plans by tab and runs the modals that change them. Assigning, editing
 * and removing each end in the same reload, which also marks the training data as changed. A
 * reload follows only if a modal reports an update or a removal has succeeded. The preview gets
 * callbacks for editing, removing and exporting, so those steps run here and not in the modal.
 */
import { Component, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientPage } from '@core/page/client-page';
import { toDay } from '@core/records/days';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { TrainingService } from '@app/workouts/training.service';
import { RemoveRecurringNutrition } from '../assigned/recurring-nutrition/remove-recurring-nutrition.component';
import { NutritionDays } from '../days/nutrition-days';
import { NutritionDaysComponent } from '../days/nutrition-days.component';
import type { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionService } from '../nutrition.service';
import { NutritionDetailsModal } from '../plan/nutrition-details/nutrition-details.component';

/** Lets trainers assign, change and remove the open client's nutrition plans. */
@Component({
  selector: 'app-clients-nutritions',
  imports: [NutritionDaysComponent, SegmentComponent],
  template: `
    <app-segment [options]="days.tabs" [isSwitch]="true" [chosen]="days.tab()" (pick)="days.show($event)" />
    <app-nutrition-days
      action="Assign nutrition plan"
      [days]="days"
      [text]="'No ' + days.tab() + ' nutrition plans'"
      (add)="assign()"
      (openPlan)="open($event)"
    />
  `,
  styles: `
    app-segment {
      flex: none;
      margin: 4px var(--gutter) 0;
    }
  `,
})
export default class ClientsNutritionsPage extends ClientPage {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nutritions = inject(NutritionService);
  readonly #training = inject(TrainingService);
  readonly #writes = inject(WriteService);

  /**
   * Takes a function, not an id, so the client is looked up when the id is needed rather than when
   * the page is constructed.
   */
  protected readonly days = new NutritionDays(() => this.client().id);

  constructor() {
    super();
    this.enterOnReturn();
  }

  protected onClientEnter(): Promise<void> {
    return this.days.list.enter();
  }

  protected async assign(): Promise<void> {
    // Taken before the import is awaited, so the plan goes to the client for whom the button was
    // tapped, even if another is opened meanwhile.
    const client = this.client();
    // The form's code is loaded at the first use, which keeps it out of this page's own code.
    const { AssignNutrition } = await this.#loader.duringVisit(
      () => import('../assigning/assign-nutrition/assign-nutrition.component'),
    );
    await this.#reloadAfter(this.#modal.openModal(AssignNutrition, { client }));
  }

  protected open(nutrition: NutritionPlanModel): Promise<void> {
    const client = this.client();
    // A function, so the edit modal opens when the preview asks for it, not now. It reloads by its
    // own result, apart from that of the preview.
    const edit = () => this.#reloadAfter(this.#modal.openModal(NutritionDetailsModal, { nutrition, client }));
    const preview = this.#modal.openModal(NutritionDetailsModal, {
      nutrition,
      isPreview: true,
      noEdit: true,
      clientManage: true,
      openEditNutrition: edit,
      // Reloads by itself after a removal, whatever result the preview closes with.
      openUnassignConfirm: () => this.#remove(nutrition),
      exportNutrition: () => this.#nutritions.downloadPlan(nutrition),
    });
    // The preview can report an update too, so its result goes through the same check.
    return this.#reloadAfter(preview);
  }

  async #remove(nutrition: NutritionPlanModel): Promise<void> {
    // Held from here on, so the question and the request are about the same client even if the
    // page changes while the question is open.
    const client = this.client();
    const inputs = { nutrition, client };
    const answer = await this.#modal.openModal(RemoveRecurringNutrition, inputs, 'modal-popup');
    // Both a no and a modal closed without an answer end here, as neither has isConfirm.
    if (!answer?.isConfirm) return;
    // The assignment id tells this assignment from others of the same plan. A plan without an
    // assigned day sends null instead of an empty text, and the tick for future assignments is
    // sent as the text 1 or 0.
    const removed = await this.#writes.runWrite({
      send: () =>
        this.#training.deleteTrainingItem({
          nutrition_id: nutrition.id,
          nutrition_assign_id: nutrition.nutrition_assign_id,
          assigned_date: toDay(nutrition.assigned_date) || null,
          client_id: client.id,
          is_recurring_deletion: answer.isDeleteRecurring ? '1' : '0',
        }),
      ok: 'Nutrition Plan has been removed',
      refused: 'An error occurred. Please try again',
    });
    if (removed) await this.#reload();
  }

  /**
   * Takes the promise of an open modal, so callers can pass the opening call directly. No result,
   * or one without isUpdate, leaves the list alone.
   */
  async #reloadAfter(change: Promise<{ readonly isUpdate?: true } | undefined>): Promise<void> {
    if ((await change)?.isUpdate) await this.#reload();
  }

  #reload(): Promise<void> {
    // Comes before the reload, so other data that depends on the training is marked even if
    // loading the list then fails.
    this.#training.markChanged();
    return this.days.list.reload();
  }
}
