/*
 * Shows the plans of one category as a checklist and returns the selected ids when it closes. The
 * inputs feed a selection list, from which the template takes its rows and which it changes with
 * each tick. The back control and the Done button both call leave, so the ticks are returned
 * either way.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { PlanCategory } from '../../assigning/plans-by-category';
import type { WorkoutModel } from '../../workout.model';

addIcons({ checkmarkOutline });

/** Lets the user choose plans of one category. */
@Component({
  selector: 'app-workout-plan-list-modal',
  imports: [IonIcon, PlainDirective, SelectionFrameComponent],
  template: `
    <app-selection-frame
      [title]="category()?.name ?? ''"
      placeholder="Enter search text"
      picture="assets/img/client_workouts_empty.svg"
      notice="No workouts found"
      moreText="Loading more workouts..."
      [list]="list"
      [back]="leave"
    >
      <button slot="end" type="button" class="bar-button" aria-label="Done" (click)="leave()">
        <ion-icon name="checkmark-outline" />
      </button>
      @if (!workouts().length) {
        <p slot="empty" class="form-note">Workout plans are created in Clients, under Workout Planner.</p>
      }
      @for (plan of list.shown(); track plan.id) {
        <label class="row plain">
          <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
          <input type="checkbox" [checked]="list.isChosen(plan.id)" (change)="list.toggle(plan.id)" />
        </label>
      }
    </app-selection-frame>
  `,
})
export class WorkoutPlanListModal {
  /** All selected plans, including those of other categories. */
  readonly handle = injectModal<{ readonly selectionIds: readonly string[] }>();
  /**
   * Only used for the title, which is empty while there is no category.
   */
  readonly category = input<Pick<PlanCategory, 'name'>>();
  readonly workouts = input<readonly WorkoutModel[]>([]);
  /**
   * The ids chosen before this modal was opened. Some may belong to plans that are not in
   * workouts.
   */
  readonly selectedIds = input<readonly string[]>([]);

  /**
   * Gets the input signals themselves, not their values, as inputs are not set yet when this field
   * is initialised.
   */
  protected readonly list = new SelectionList({
    all: this.workouts,
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: this.selectedIds,
  });

  /**
   * A field rather than a method, so that it keeps its component when the frame calls it as the
   * back action.
   */
  protected readonly leave = (): Promise<boolean> =>
    this.handle.dismiss({ selectionIds: this.list.chosenIds });
}
