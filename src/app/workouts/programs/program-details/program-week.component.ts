/*
 * Shows one week of the program editor as seven sortable days and passes changes to the parent
 * through the days model. Dragging reorders the days within the week. Tapping a day opens a menu
 * whose choices depend on whether the day is free, and workouts come from the plan selection
 * modal. Nothing is sent to the server here.
 */
import { Component, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, createOutline, trashOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { moveItem } from '@core/records/move-item';
import { selectedCount } from '@core/records/selection-summary';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { NearDirective } from '@core/ui/near/near.directive';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { WorkoutPlanSelectionByCategoryModal } from '../plan-selection/workout-plan-selection-by-category.component';
import { type FormDay, isFree } from '../program-form';

addIcons({ addOutline, createOutline, trashOutline });

/**
 * A week in the program editor. Only its height is reserved until it is near the screen, as there may be a
 * hundred weeks.
 */
@Component({
  selector: 'app-program-week',
  imports: [IonIcon, NearDirective, SortHandleComponent, SortableDirective],
  template: `
    <h2 class="heading">Week {{ number() }}</h2>
    @if (isNear()) {
      <div class="days" appSortable (sorted)="doReorder($event)">
        @for (day of days(); track day.key) {
          @let name = 'Day ' + ($index + 1);
          <div class="row plain" [class.free]="isFree(day)" [class.rest]="day.isRest">
            <button type="button" class="row-opener" (click)="openDay($index)">
              {{ name }}{{ day.isRest ? ': Rest day' : '' }}
              @if (day.plans.length; as count) {
                <b>: {{ selectedCount(count, 'workout', 'assigned') }}</b>
              }
            </button>
            @if (isFree(day)) {
              <ion-icon class="row-icon add" name="add-outline" />
            } @else {
              <app-sort-handle [label]="'Move ' + name + ' of week ' + number()" />
            }
          </div>
        }
      </div>
    } @else {
      <div class="ahead" (appNear)="isNear.set(true)"></div>
    }
  `,
  styleUrl: './program-week.component.css',
})
export class ProgramWeekComponent {
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);

  /** Its position in the program, from 1. */
  readonly number = input.required<number>();
  /**
   * Replaced by a new array on each change, which is how the parent learns of it. The old array
   * must not be changed in place.
   */
  readonly days = model.required<readonly FormDay[]>();

  /**
   * Goes from false to true once and never back, so a week that was shown stays rendered when it
   * is scrolled away.
   */
  protected readonly isNear = signal(false);
  /**
   * The template can only reach members of the component, so the imported functions are exposed as
   * fields.
   */
  protected readonly isFree = isFree;
  protected readonly selectedCount = selectedCount;

  /**
   * The day keeps its key when it moves, so the template moves its element instead of building a
   * new one. Its name follows the position: a day dropped in third place becomes Day 3.
   */
  protected doReorder({ from, to }: Moved): void {
    this.days.update((days) => moveItem(days, from, to));
  }

  protected openDay(index: number): Promise<void> {
    // Taken when the menu opens. A change is written to this index later, so the order of the days
    // must stay the same while the menu or the modal is open.
    const day = this.days()[index];
    const change = (content: Pick<FormDay, 'isRest' | 'plans'>) =>
      this.days.update((days) => days.with(index, { ...day, ...content }));
    const choose = async () => {
      const choice = await this.#modal.openModal(WorkoutPlanSelectionByCategoryModal, {
        selectionIds: day.plans,
      });
      // Without a result the day stays as it was. An empty selection is a result too and makes the
      // day free.
      if (choice) change({ isRest: false, plans: choice.selectedOptions });
    };
    const name = `Week ${this.number()} day ${index + 1}`;
    if (isFree(day))
      return this.#menu.open(name, [
        { text: 'Add workout', icon: 'add-outline', act: choose },
        { text: 'Add rest day', icon: 'add-outline', act: () => change({ isRest: true, plans: [] }) },
      ]);
    // Edit also works on a rest day: the selection opens empty, and its result ends the rest.
    return this.#menu.open(name, [
      { text: 'Edit', icon: 'create-outline', act: choose },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        // Empties the day instead of taking it out of the array, as a week must keep its seven
        // days.
        act: () => change({ isRest: false, plans: [] }),
      },
    ]);
  }
}
