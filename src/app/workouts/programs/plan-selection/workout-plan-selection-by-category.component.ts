/*
 * Keeps one selection of plan ids while the user goes through the categories. Opening a category
 * loads its plans, passes them to the plan list with the current selection, and then takes over
 * the ids that come back. Leaving returns the selection to the opener.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { type PlanCategory, PlansByCategory } from '../../assigning/plans-by-category';
import { PlanCategoriesComponent } from '../../assigning/workout-selection/plan-categories.component';
import { WorkoutPlanListModal } from './workout-plan-list.component';

addIcons({ checkmarkOutline });

/** Lets the user choose plans by category. The selection is kept however the modal is closed. */
@Component({
  selector: 'app-workout-plan-selection-by-category-modal',
  imports: [IonIcon, ModalFrameComponent, PlanCategoriesComponent],
  template: `
    <app-modal-frame title="Add Workout" [isBare]="true" [back]="leave">
      <button slot="end" type="button" class="bar-button" aria-label="Done" (click)="leave()">
        <ion-icon name="checkmark-outline" />
      </button>
      <app-plan-categories ngProjectAs="app-list-frame" [categories]="categories" (choose)="open($event)" />
    </app-modal-frame>
  `,
})
export class WorkoutPlanSelectionByCategoryModal {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly selectedOptions: readonly string[] }>();

  readonly selectionIds = input<readonly string[]>([]);
  /**
   * Starts with the opener's ids and can then be changed here, though a new value of the input
   * would reset it. It must stay above categories, whose initialiser uses it.
   */
  readonly #selection = linkedSignal(() => this.selectionIds());
  protected readonly categories = new PlansByCategory(this.#selection);

  constructor() {
    void this.categories.refresh();
  }

  protected async open(category: PlanCategory): Promise<void> {
    const workouts = await this.#loader.duringVisit(() => this.categories.open(category));
    // An empty array still passes, so a category without plans opens and shows the note of the
    // plan list.
    if (!workouts) return;
    // Read after the wait for the plans, so that the list gets the selection as it is now.
    const selectedIds = this.#selection();
    const choice = await this.#modal.openModal(WorkoutPlanListModal, { category, workouts, selectedIds });
    // Replaces the selection instead of merging, as the returned ids include those of other
    // categories. With 3 and 8 selected, unticking 8 returns just 3.
    if (choice) this.#selection.set(choice.selectionIds);
  }

  protected readonly leave = (): Promise<boolean> =>
    this.handle.dismiss({ selectedOptions: this.#selection() });
}
