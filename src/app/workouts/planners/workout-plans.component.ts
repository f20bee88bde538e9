import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { sortByName } from '@core/records/objects';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import type { QzPlan } from '../builder/plan-form';
import { WorkoutModel, isQzPlan } from '../workout.model';
import { WorkoutService } from '../workout.service';

addIcons({ chevronForward });

const FAILED = 'An error occurred. Please try again';

/** The business's plans, of the older and the newer kind. */
@Component({
  selector: 'app-workout-plans',
  imports: [IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <div class="tab-strip"><app-search-bar [(text)]="list.text" /></div>
    <app-list-frame
      [list]="list"
      picture="assets/img/client_workouts_empty.svg"
      text="No workout plans yet"
      action="Add plan"
      (add)="edit()"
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
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
  `,
})
export class WorkoutPlans {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  readonly list = new PagedList<WorkoutModel>({
    load: () => this.#workouts.getList(),
    record: WorkoutModel,
    textOf: ({ name }) => name,
    arrange: (plans) => sortByName(plans, ({ name }) => name),
  });

  protected async open(plan: WorkoutModel): Promise<void> {
    const result = await (isQzPlan(plan) ? this.#openNewer(plan) : this.#openOlder(plan));
    if (result?.isDelete) await this.#remove(plan);
    else if (result) await this.list.reload();
  }

  async #openNewer(workout: WorkoutModel) {
    const { QzWorkoutPlanPreviewModal } = await this.#loader.duringVisit(
      () => import('../preview/qz-workout-plan-preview.component'),
    );
    return this.#modal.openModal(QzWorkoutPlanPreviewModal, {
      workout,
      openEdit: (plan: QzPlan) => this.edit(plan),
      duplicateWorkout: this.#duplicate,
    });
  }

  async #openOlder(workout: WorkoutModel) {
    const { WorkoutPreviewModal } = await this.#loader.duringVisit(
      () => import('../older/plan-preview/workout-preview.component'),
    );
    return this.#modal.openModal(WorkoutPreviewModal, { workout, duplicateWorkout: this.#duplicate });
  }

  protected async edit(workout?: QzPlan): Promise<void> {
    const { QzWorkoutPlanCreateModal } = await this.#loader.duringVisit(
      () => import('../builder/qz-workout-plan-create/qz-workout-plan-create.component'),
    );
    if (await this.#modal.openModal(QzWorkoutPlanCreateModal, { workout })) await this.list.reload();
  }

  readonly #duplicate = async (copy: WorkoutModel): Promise<boolean> => {
    const send = () => this.#workouts.duplicateWorkout(copy);
    return Boolean(await this.#writes.runWrite({ send, ok: 'Workout duplicated', refused: FAILED }));
  };

  async #remove(plan: WorkoutModel): Promise<void> {
    const send = () => this.#workouts.deleteWorkout(plan);
    await this.#writes.runWrite({ send, rule: 'result', ok: 'Workout removed forever', refused: FAILED });
    await this.list.reload();
  }
}

