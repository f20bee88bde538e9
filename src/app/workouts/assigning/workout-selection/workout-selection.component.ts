import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { WorkoutModel } from '../../workout.model';
import { type PlanCategory, PlansByCategory } from '../plans-by-category';
import { PlainListModal } from './plain-list-modal.component';

addIcons({ chevronForward });

/** Chooses a plan: its category first. */
@Component({
  selector: 'app-workout-selection',
  imports: [IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame title="Workout selection" [isBare]="true">
      <app-list-frame [list]="categories">
        @for (category of categories.rows(); track category.id) {
          <button type="button" class="row plain" (click)="open(category)">
            <span class="row-body">
              <span class="row-title" [plain]="category.name"></span>
              @if (category.selected(); as count) {
                <span class="row-text">Selected workouts: {{ count }}</span>
              }
            </span>
            <ion-icon class="row-sign" name="chevron-forward" />
          </button>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class WorkoutSelection {
  readonly handle = injectModal<{ readonly selectedWorkout: WorkoutModel }>();
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly selectedWorkoutId = input<string>();
  protected readonly categories = new PlansByCategory(computed(() => [this.selectedWorkoutId() ?? '']));

  constructor() {
    void this.categories.refresh();
  }

  protected async open(category: PlanCategory): Promise<void> {
    const workouts = await this.#loader.duringVisit(() => this.categories.open(category));
    if (!workouts) return;
    const choice = await this.#modal.openModal(PlainListModal, {
      category,
      workouts,
      selectedId: this.selectedWorkoutId(),
    });
    if (choice) await this.handle.dismiss({ selectedWorkout: choice.selected });
  }
}
