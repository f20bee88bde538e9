/*
 * Goes from categories to plans in two steps. The categories and their plans start loading at
 * once; a tapped category opens a second modal with its plans, and a choice there closes both,
 * passing the plan to the caller.
 */
import { Component, computed, inject, input } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { WorkoutModel } from '../../workout.model';
import { type PlanCategory, PlansByCategory } from '../plans-by-category';
import { PlanCategoriesComponent } from './plan-categories.component';
import { PlainListModal } from './plain-list-modal.component';

/** Lets the trainer choose a plan by category. */
@Component({
  selector: 'app-workout-selection',
  imports: [ModalFrameComponent, PlanCategoriesComponent],
  template: `
    <app-modal-frame title="Workout selection" [isBare]="true">
      <app-plan-categories ngProjectAs="app-list-frame" [categories]="categories" (choose)="open($event)" />
    </app-modal-frame>
  `,
})
export class WorkoutSelection {
  readonly handle = injectModal<{ readonly selectedWorkout: WorkoutModel }>();
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly selectedWorkoutId = input<string>();
  /**
   * Wraps the single id in a list, since the class counts any number of selected plans. The count
   * follows the input if it changes.
   */
  protected readonly categories = new PlansByCategory(computed(() => [this.selectedWorkoutId() ?? '']));

  constructor() {
    void this.categories.refresh();
  }

  protected async open(category: PlanCategory): Promise<void> {
    // Plans that are already loaded come back directly. Otherwise this tries once more to load
    // them.
    const workouts = await this.#loader.duringVisit(() => this.categories.open(category));
    // Null means that loading failed. An empty category gives an empty array, which is truthy, so
    // its modal still opens.
    if (!workouts) return;
    const choice = await this.#modal.openModal(PlainListModal, {
      category,
      workouts,
      selectedId: this.selectedWorkoutId(),
    });
    // Closing the second modal without a choice leaves this one open for another category.
    if (choice) await this.handle.dismiss({ selectedWorkout: choice.selected });
  }
}
