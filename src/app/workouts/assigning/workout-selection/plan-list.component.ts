/*
 * Filters the given plans by the search text, puts the selected one first and reports taps through
 * a callback. `SelectionList` holds the search text and derives the shown rows, while the parent
 * owns the plans and the selection. A tap therefore marks nothing until the parent passes a new
 * `selectedId`.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import type { WorkoutModel } from '../../workout.model';

// Must run before the check mark is drawn, so it is done when the module loads.
addIcons({ checkmarkOutline });

/** A searchable list for choosing a plan. The selected one comes first. */
@Component({
  selector: 'app-plan-list',
  imports: [IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <div class="tab-strip"><app-search-bar placeholder="Enter search text" [(text)]="list.text" /></div>
    <app-list-frame
      [list]="list"
      skeleton="line"
      picture="assets/img/client_workouts_empty.svg"
      text="No workouts found"
      moreText="Loading more workouts..."
    >
      @if (!workouts().length) {
        <p slot="empty" class="form-note">Workout plans are created in Clients, under Workout Planner.</p>
      }
      @for (plan of list.shown(); track plan.id) {
        <button
          type="button"
          class="row plain"
          [class.active]="plan.id === selectedId()"
          (click)="onSelect()(plan)"
        >
          <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
          @if (plan.id === selectedId()) {
            <ion-icon class="row-chosen" name="checkmark-outline" aria-label="Selected" />
          }
        </button>
      }
    </app-list-frame>
  `,
  styleUrl: '../../fills-page.css',
})
export class PlanList {
  readonly workouts = input<readonly WorkoutModel[]>([]);
  readonly selectedId = input<string>();
  /**
   * A function input, not an output: the template reads the signal first and then calls the
   * function, hence `onSelect()(plan)`. Its result is ignored.
   */
  readonly onSelect = input.required<(plan: WorkoutModel) => unknown>();

  /**
   * Gets `workouts` as a signal, not as its current value, so that plans passed later can still
   * reach the list.
   */
  protected readonly list = new SelectionList({
    all: this.workouts,
    // Must give the same kind of id as `selectedId`, which is what `chosen` holds.
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: computed(() => [this.selectedId() ?? '']),
  });
}
