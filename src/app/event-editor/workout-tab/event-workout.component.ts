/*
 * Shows the workouts assigned to an event, and lets the user assign, unassign and preview them.
 * Two lists are loaded at the start: the assigned workouts, and all plans, so that the selection
 * can usually open without waiting. `add` gives the selection modal callbacks for saving and
 * previewing, so the requests stay in this class with the event's id. After assigning, the list is
 * loaded again, while unassigning just takes the row out.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, ellipsisVertical, eyeOutline, removeCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { EventService } from '@app/events/event.service';
import { PlanPreviews } from '@app/workouts/preview/plan-previews.service';
import { WorkoutModel } from '@app/workouts/workout.model';
import { WorkoutService } from '@app/workouts/workout.service';
import type { EventDraft } from '../event/event-draft';
import type { PlusTab } from '../event/event-page-state';
import { WorkoutSelectionComponent } from './workout-selection.component';

addIcons({ addOutline, ellipsisVertical, eyeOutline, removeCircleOutline });

/** The workout plans of an event. Changes here are saved immediately. */
@Component({
  selector: 'app-event-workout-component',
  imports: [IonIcon, PlainDirective, RetryComponent],
  template: `
    <app-retry [lists]="[assigned]" />
    @if (!assigned.isLoaded()) {
      @if (!assigned.hasFailed()) {
        <span class="spinner" role="status" aria-label="Loading"></span>
      }
    } @else {
      @for (workout of assigned.rows(); track workout.id) {
        <button type="button" class="row plain" (click)="open(workout)">
          <span class="row-body"><span class="row-title" [plain]="workout.name"></span></span>
          <ion-icon class="row-icon" name="ellipsis-vertical" aria-hidden="true" />
        </button>
      } @empty {
        <p class="form-note">No workouts assigned</p>
        <button type="button" class="text-button" (click)="add()">
          <ion-icon name="add-outline" aria-hidden="true" />Assign workout
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: 88px;
    }

    :host([hidden]) {
      display: none;
    }

    .spinner {
      margin: 16px var(--side);
    }

    .text-button {
      display: flex;
      align-items: center;
      gap: 4px;
      margin: 0 var(--side);
    }

    .text-button ion-icon {
      font-size: 20px;
    }
  `,
})
export class EventWorkoutComponent implements OnInit, PlusTab {
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #previews = inject(PlanPreviews);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  readonly draft = input.required<EventDraft>();
  /**
   * The event id is read inside the callback, when the list loads. While fields are initialised,
   * the required `draft` input has no value yet.
   */
  protected readonly assigned = new Choices('workouts for this event', async () => {
    const reply = await lastValueFrom(this.#events.getWorkout(this.#eventId));
    return rowsOf(reply).map((row) => new WorkoutModel(row));
  });
  /** All workout plans, to choose from. */
  readonly #all = new Choices('workouts', () => this.#workouts.getAll());

  /**
   * The inputs are set by now, which they aren't in the constructor. Neither load waits for the
   * other, so the assigned workouts can appear before the plans are there.
   */
  ngOnInit(): void {
    void this.assigned.load();
    void this.#all.load();
  }

  get #eventId(): string {
    return this.draft().record().id ?? '';
  }

  /** While there are no workouts, the tab has its own button instead. */
  canAdd(): boolean {
    return this.assigned.rows().length > 0;
  }

  /** Opens the selection of workouts. */
  async add(): Promise<void> {
    // The plans are usually there from `ngOnInit`. This covers a load that failed or hasn't
    // finished, and if it fails again, the selection doesn't open.
    if (!this.#all.isLoaded()) await this.#loader.during(() => this.#all.load());
    if (!this.#all.isLoaded()) return;
    const [all, assigned] = [this.#all.rows(), this.assigned.rows()];
    // With plans 1 and 2 in the library and 2 and 9 assigned, the modal gets 1, 2 and 9, with 2
    // and 9 selected. Without the extra row, 9 would be selected but not listed. The check by id
    // keeps 2 from appearing twice.
    const known = new Set(all.map(({ id }) => id));
    const saved = await this.#modal.openModal(WorkoutSelectionComponent, {
      // Assigned workouts may have been deleted from the library.
      workouts: [...all, ...assigned.filter(({ id }) => !known.has(id))],
      selectedIds: assigned.map(({ id }) => id),
      // Arrow functions, as the modal calls these later and they need `this`.
      store: (ids: readonly string[]) => this.#assign(ids),
      preview: (workout: WorkoutModel) => this.#preview(workout),
    });
    // The result only tells whether something was saved, so the assigned workouts are fetched
    // again. Closing without saving leaves the list as it is.
    if (saved) await this.#loader.during(() => this.assigned.load());
  }

  /**
   * Reduces the result of the write to true or false, which tells the modal whether the selection
   * was saved.
   */
  async #assign(ids: readonly string[]): Promise<boolean> {
    const saved = await this.#writes.runWrite({
      send: () => this.#workouts.assign(ids, 'event', { event_ids: [this.#eventId] }),
      ok: 'Changes saved successfully',
    });
    return Boolean(saved);
  }

  protected open(workout: WorkoutModel): void {
    const { id, name } = workout;
    void this.#menu.open(name, [
      { text: 'Unassign', icon: 'remove-circle-outline', act: () => this.#unassign(id) },
      { text: 'Preview', icon: 'eye-outline', act: () => this.#preview(workout) },
    ]);
  }

  /** Shows the event's copy, which doesn't change with the original plan. */
  #preview(workout: WorkoutModel): Promise<unknown> {
    // Spreading makes a new object, so the row in the list doesn't get the `event_id`.
    return this.#previews.open({ workout: { ...workout, event_id: this.#eventId }, hideAllActions: true });
  }

  /**
   * Asks first, and leaves the list alone if the write doesn't succeed.
   */
  async #unassign(id: string): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: { message: 'Are you sure you want to remove this workout?' },
      send: () => this.#workouts.manage('unassign', id, 'event', { event_id: this.#eventId }),
      ok: 'Workout removed',
    });
    // No need to load again, as only this row is gone. If it was the last one, `canAdd` turns
    // false and the tab's own button appears.
    if (removed) this.assigned.rows.update((rows) => rows.filter((workout) => workout.id !== id));
  }
}
