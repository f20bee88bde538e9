import { Component, inject } from '@angular/core';
import { QzWorkoutPlanPreviewModal } from '@app/workouts/preview/qz-workout-plan-preview.component';
import { type AssignedPlan } from '@app/workouts/assigned-plan';
import { isQzPlan } from '@app/workouts/workout.model';
import { WorkoutService } from '@app/workouts/workout.service';
import { map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';

/** What a client has to do, until the pages that list it are there. */
@Component({
  selector: 'app-training',
  imports: [ListFrameComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Training" />
    <app-list-frame [list]="list">
      @for (plan of list.rows(); track plan.assign_id) {
        <button type="button" class="row plain" (click)="open(plan)">
          {{ plan.name }}, {{ plan.assigned_date ?? 'any day' }}
        </button>
      }
    </app-list-frame>
  `,
})
export default class TrainingPage extends BasePage {
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  protected readonly list = new PagedList<AssignedPlan>({
    load: () => this.#workouts.getAssignedPlans().pipe(map((reply) => rowsOf<AssignedPlan>(reply))),
    idOf: ({ assign_id }) => assign_id,
    arrange: (plans) => plans.filter(isQzPlan),
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async open(workout: AssignedPlan): Promise<void> {
    if (await this.#modal.openModal(QzWorkoutPlanPreviewModal, { workout, isClientView: true }))
      await this.list.reload();
  }
}
