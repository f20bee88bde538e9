/*
 * Lists the plans assigned to a client, those nearest to today first, and opens the preview that
 * suits the kind of plan. Entering the page loads the list, for the client named in the address if
 * there is one. A preview that returns something truthy reloads the list, and so does the editor
 * that can be opened from the newer preview.
 */
import { Component, inject } from '@angular/core';
import { WorkoutPreviewModal } from '@app/workouts/older/plan-preview/workout-preview.component';
import type { QzPlan } from '@app/workouts/builder/plan-form';
import { QzWorkoutPlanCreateModal } from '@app/workouts/builder/qz-workout-plan-create/qz-workout-plan-create.component';
import { QzWorkoutPlanPreviewModal } from '@app/workouts/preview/qz-workout-plan-preview.component';
import type { PreviewedPlan } from '@app/workouts/preview/plan-preview';
import { isQzPlan } from '@app/workouts/workout.model';
import { WorkoutService } from '@app/workouts/workout.service';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { now } from '@core/records/clock';
import { parse } from '@core/records/days';
import { BasePage } from '@core/page/base-page';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';

/**
 * The distance from now in milliseconds, with past and future alike: a plan from two days ago
 * ranks close to one in two days. Infinity puts plans without a date last.
 */
const daysAway = ({ assigned_date }: PreviewedPlan) =>
  assigned_date ? Math.abs(parse(assigned_date).getTime() - now()) : Infinity;

/** What a client has to do, what is nearest to today first, until the pages that list it are there. */
@Component({
  selector: 'app-training',
  imports: [ListFrameComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Training" />
    <app-list-frame [list]="list">
      @for (plan of list.rows(); track plan.assign_id) {
        <button type="button" class="row plain" (click)="open(plan)">
          {{ plan.name }}, {{ plan.assigned_date ?? 'any day'
          }}{{ plan.is_completed_workout ? ', done' : '' }}
        </button>
      }
    </app-list-frame>
  `,
})
export default class TrainingPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  protected readonly list = new PagedList<PreviewedPlan>({
    load: async () => {
      const client = await this.#client();
      // Without a client, the id passed on is undefined.
      return rowsOf(await lastValueFrom(this.#workouts.getAssignedPlans(client?.id)));
    },
    idOf: ({ assign_id }) => assign_id,
    // For two plans without a date, Infinity minus Infinity is NaN. Sorting treats that as equal,
    // so they keep the order in which they were loaded.
    arrange: (plans) => plans.toSorted((one, other) => daysAway(one) - daysAway(other)),
  });

  /** For the business, whose address names the client: `/training?client=client@example.com`. */
  async #client(): Promise<ClientModel | undefined> {
    // Without `client` in the address, the list of clients isn't requested at all. An email that
    // no client has gives undefined too.
    const asked = new URLSearchParams(location.search).get('client');
    return asked ? (await this.#clients.getAll()).find(({ email }) => email === asked) : undefined;
  }

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async open(workout: PreviewedPlan): Promise<void> {
    const client = await this.#client();
    const inputs = { workout, isClientView: true, client };
    // Runs while the preview's own result is still awaited, so it reloads the list itself and
    // doesn't rely on what the preview returns.
    const openEdit = async (plan: QzPlan) => {
      const copy = { workout: plan, assigned: true, client };
      if (await this.#modal.openModal(QzWorkoutPlanCreateModal, copy)) await this.list.reload();
    };
    // `client && openEdit` hands over the function only if a client was found, so without one the
    // preview gets undefined. The older preview is given no such function in either case.
    const changed = isQzPlan(workout)
      ? await this.#modal.openModal(QzWorkoutPlanPreviewModal, { ...inputs, openEdit: client && openEdit })
      : await this.#modal.openModal(WorkoutPreviewModal, inputs);
    if (changed) await this.list.reload();
  }
}
