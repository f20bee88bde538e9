/*
 * Frames a list of plans that the caller has already loaded, and closes with the one tapped.
 * Nothing is fetched here, so the list doesn't change unless the caller passes another.
 */
import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { WorkoutModel } from '../../workout.model';
import type { PlanCategory } from '../plans-by-category';
import { PlanList } from './plan-list.component';

/** Lets the trainer choose a plan of one category. */
@Component({
  selector: 'app-plain-list-modal',
  imports: [ModalFrameComponent, PlanList],
  template: `
    <app-modal-frame [title]="category()?.name ?? ''" [isBare]="true">
      <app-plan-list
        ngProjectAs="app-list-frame"
        [workouts]="workouts()"
        [selectedId]="selectedId()"
        [onSelect]="select"
      />
    </app-modal-frame>
  `,
})
export class PlainListModal {
  readonly handle = injectModal<{ readonly selected: WorkoutModel }>();
  readonly category = input<Pick<PlanCategory, 'name'>>();
  readonly workouts = input<readonly WorkoutModel[]>([]);
  readonly selectedId = input<string>();

  /**
   * An arrow function in a field, because the template passes it on as a value and it still needs
   * `this`. Tapping the plan that is already selected also returns it.
   */
  protected readonly select = (selected: WorkoutModel): unknown => this.handle.dismiss({ selected });
}
