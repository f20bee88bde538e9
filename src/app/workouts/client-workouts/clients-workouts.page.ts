/*
 * Shows the open client's workouts in tabs and connects the rows, menus and modals to the actions
 * behind them. A `WorkoutDays` object holds the tab, the filter and the list, and both the
 * template and the handlers work through it. Handlers open a menu or modal, wait for its result
 * and call `days.changed()` only if something was changed, so a cancelled action causes no reload.
 * Changes to plans go through `ClientPlanActions`, while rest days are handled here.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  addOutline,
  checkmarkCircle,
  ellipseOutline,
  filterOutline,
  removeCircleOutline,
  swapHorizontalOutline,
} from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientPage } from '@core/page/client-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { PreviewedPlan } from '../preview/plan-preview';
import type { PlanDayItem, RestDayItem } from '../workout-days/day-items';
import { WorkoutDays } from '../workout-days/workout-days';
import { WorkoutDaysComponent } from '../workout-days/workout-days.component';
import { WorkoutService } from '../workout.service';
import { ClientPlanActions } from './client-plan-actions';
import { AddRestDayModal } from './rest-day/add-rest-day.component';

addIcons({
  addOutline,
  checkmarkCircle,
  ellipseOutline,
  filterOutline,
  removeCircleOutline,
  swapHorizontalOutline,
});

/** The open client's workouts by day, as the trainer sees and manages them. */
@Component({
  selector: 'app-clients-workouts',
  imports: [IonIcon, SegmentComponent, WorkoutDaysComponent],
  template: `
    <div class="head">
      <app-segment [options]="days.tabs" [isSwitch]="true" [chosen]="days.tab()" (pick)="days.show($event)" />
      @if (days.tab() === 'unscheduled') {
        <button type="button" class="bar-button" aria-label="Filter" (click)="openFilterWorkout()">
          <ion-icon name="filter-outline" />
        </button>
      }
    </div>
    <app-workout-days
      action="Add"
      [days]="days"
      [text]="text()"
      [openRestDay]="openRestDay"
      (add)="openAddSelectModal()"
      (openPlan)="openPreviewWorkout($event)"
    >
      @if (days.tab() === 'active') {
        <button slot="empty" type="button" class="text-button" (click)="openAssignWorkoutModal()">
          Assign one now?
        </button>
      }
    </app-workout-days>
  `,
  styles: `
    .head {
      display: flex;
      flex: none;
      align-items: center;
      padding: 4px var(--gutter) 0;
    }

    app-segment {
      flex: 1;
      min-width: 0;
    }

    .bar-button {
      flex: none;
      margin-left: -12px;
      color: var(--icon);
    }
  `,
})
export default class ClientsWorkoutsPage extends ClientPage {
  readonly #actions = inject(ClientPlanActions);
  readonly #loader = inject(LoaderService);
  readonly #dates = inject(DateTimePipe);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  /**
   * Takes a function rather than an id, so the client is looked up when the id is needed and not
   * while the page is being constructed.
   */
  protected readonly days = new WorkoutDays(() => this.client().id);
  /**
   * The filter matters only on the unscheduled tab: with it set to archived the text is 'No
   * archived workout plans.' The other tabs give 'No upcoming workouts.' for active and 'No past
   * workouts.' for the rest.
   */
  protected readonly text = computed(() => {
    const tab = this.days.tab();
    if (tab === 'unscheduled')
      return `No ${this.days.isActive() ? 'unscheduled' : 'archived'} workout plans.`;
    return `No ${tab === 'active' ? 'upcoming' : 'past'} workouts.`;
  });

  constructor() {
    super();
    this.enterOnReturn();
  }

  protected onClientEnter(): Promise<void> {
    return this.days.list.enter();
  }

  protected openFilterWorkout(): void {
    // Makes the two entries act like radio buttons. While archived plans are shown, 'Archived'
    // gets the checkmark and 'Active' the empty circle. The icons are worked out anew at each
    // opening.
    const entry = (text: string, isActive: boolean) => ({
      text,
      icon: this.days.isActive() === isActive ? 'checkmark-circle' : 'ellipse-outline',
      act: () => this.days.show('unscheduled', isActive),
    });
    void this.#menu.open('Filter unscheduled workouts', [entry('Active', true), entry('Archived', false)]);
  }

  protected openAddSelectModal(): void {
    void this.#menu.open('Select action', [
      { text: 'Add Workout Plan', icon: 'add-outline', act: () => this.openAssignWorkoutModal() },
      { text: 'Add Rest Day', icon: 'add-outline', act: () => this.#saveRestDay() },
    ]);
  }

  protected async openAssignWorkoutModal(): Promise<void> {
    // Imported on demand, so the assigning code is fetched only when a trainer first needs it.
    const { AssignWorkoutPlan } = await this.#loader.duringVisit(
      () => import('../assigning/assign-workout-plan/assign-workout-plan.component'),
    );
    if (await this.#modal.openModal(AssignWorkoutPlan, { client: this.client() })) await this.days.changed();
  }

  protected openPreviewWorkout(workout: PlanDayItem): Promise<void> {
    // Read once, so that every action of this preview stays with the client it was opened for.
    const client = this.client();
    // Wraps an action so that the days reload only when it returns true. The wrapped function
    // still passes on the plan it receives from the preview.
    const andReload = (act: (plan: PreviewedPlan) => Promise<boolean>) => async (plan: PreviewedPlan) => {
      if (await act(plan)) await this.days.changed();
    };
    // Editing uses the plan handed over by the preview, because the editor needs the exercises
    // too. The other actions need only the ids and state of the row, so they ignore that argument
    // and use `workout`.
    return this.days.open(workout, {
      client,
      openEdit: andReload((plan) => this.#actions.edit(plan, client)),
      openActiveOrArchiveConfirmation: andReload(() => this.#actions.archiveOrRestore(workout, client)),
      openUnassignConfirmation: andReload(() => this.#actions.remove(workout, client)),
      // Not wrapped, since sending an email leaves the days as they are.
      openWorkoutEmailToClientModal: () => this.#actions.email(workout, client),
    });
  }

  /**
   * An arrow function in a field, because the template passes it on as a value. A normal method
   * would lose `this` when called from the other component.
   */
  protected readonly openRestDay = (restDay: RestDayItem): void => {
    void this.#menu.open(`Rest Day - ${this.#dates.transform(restDay.day)}`, [
      { text: 'Shift', icon: 'swap-horizontal-outline', act: () => this.#saveRestDay(restDay) },
      {
        text: 'Remove',
        icon: 'remove-circle-outline',
        isDanger: true,
        act: () => this.#removeRestDay(restDay),
      },
    ]);
  };

  /**
   * Serves both adding and shifting: without `restDay` the modal starts a new one, with it the
   * existing one is moved.
   */
  async #saveRestDay(restDay?: RestDayItem): Promise<void> {
    if (await this.#modal.openModal(AddRestDayModal, { client: this.client(), restDay }))
      await this.days.changed();
  }

  async #removeRestDay({ id }: RestDayItem): Promise<void> {
    const removed = await this.#writes.runWrite({
      send: () => this.#workouts.removeRestDay(id),
      rule: 'payload',
      ok: 'Rest day has been removed',
    });
    // Reloads on any truthy result, whereas the plan actions compare theirs with null.
    if (removed) await this.days.changed();
  }
}
