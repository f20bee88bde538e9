/*
 * Shows the available workouts in a modal and lets the user tick the ones an event should have.
 * The two inputs feed one `SelectionList`, which the rows, the note above them and saving all
 * read. A tap on a row only opens a menu; its first action flips the choice in the list, its
 * second calls `preview`. Nothing leaves the component until `save` hands the chosen ids to
 * `store`, and the modal closes with those ids once that resolves to true.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addCircleOutline, checkmarkOutline, eyeOutline, removeCircleOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { selectedCount } from '@core/records/selection-summary';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { WorkoutModel } from '@app/workouts/workout.model';

// `ion-icon` and the menu entries refer to icons by name, so an icon used here has to be
// registered first.
addIcons({ addCircleOutline, checkmarkOutline, eyeOutline, removeCircleOutline });

/** Selects the workout plans of an event. */
@Component({
  selector: 'app-workout-selection-component',
  imports: [IonIcon, PlainDirective, SaveFooterComponent, SelectionFrameComponent],
  template: `
    <app-selection-frame
      title="Manage workouts"
      moreText="Loading more workouts..."
      notice="No workouts found"
      picture="assets/img/client_workouts_empty.svg"
      [list]="list"
    >
      @if (workouts().length) {
        <p slot="above" class="form-note">{{ selectedTitle }}</p>
      } @else {
        <p slot="empty" class="form-note">Workout plans are created in Clients, under Workout Planner.</p>
      }
      @for (workout of list.shown(); track workout.id) {
        <button
          type="button"
          class="row plain"
          [class.active]="list.isChosen(workout.id)"
          (click)="open(workout)"
        >
          <span class="row-body"><span class="row-title" [plain]="workout.name"></span></span>
          @if (list.isChosen(workout.id)) {
            <ion-icon class="row-chosen" name="checkmark-outline" aria-label="Selected" />
          }
        </button>
      }
      <app-save-footer slot="foot" [save]="save" />
    </app-selection-frame>
  `,
})
export class WorkoutSelectionComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly selectedIds: readonly string[] }>();
  readonly #menu = inject(ActionMenuService);

  readonly workouts = input<readonly WorkoutModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  /** Saves the selection and resolves to whether that worked. The modal stays open if it fails. */
  readonly store = input.required<(ids: readonly string[]) => Promise<boolean>>();
  readonly preview = input.required<(workout: WorkoutModel) => unknown>();
  /**
   * The inputs are wrapped in `computed` because they still hold their defaults while the fields
   * are being created. The list thus follows later values as well.
   */
  protected readonly list = new SelectionList({
    all: computed(() => this.workouts()),
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: computed(() => this.selectedIds()),
  });

  /**
   * Read again on each rendering, so the note follows the choices; at zero it becomes a prompt.
   */
  protected get selectedTitle(): string {
    const count = this.list.chosenIds.length;
    return count ? selectedCount(count, 'workout') : 'Choose which workout(s) to assign';
  }

  protected open(workout: WorkoutModel): void {
    const { id, name } = workout;
    // Read when the menu opens, so its wording and icon fit the row that was tapped.
    const isChosen = this.list.isChosen(id);
    void this.#menu.open(name, [
      {
        text: isChosen ? 'Unassign' : 'Assign',
        icon: isChosen ? 'remove-circle-outline' : 'add-circle-outline',
        act: () => this.list.toggle(id),
      },
      { text: 'Preview', icon: 'eye-outline', act: () => this.preview()(workout) },
    ]);
  }

  /**
   * An arrow function in a field, because the template passes it to the footer as a value and
   * `this` must survive that.
   */
  protected readonly save = async (): Promise<void> => {
    // Read once before the wait, so the modal reports the same ids that were stored, even if a row
    // is toggled meanwhile.
    const selectedIds = this.list.chosenIds;
    if (await this.store()(selectedIds)) await this.handle.dismiss({ dismissed: true, selectedIds });
  };
}
