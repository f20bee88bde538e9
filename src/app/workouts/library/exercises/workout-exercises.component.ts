/*
 * Lists the exercises page by page with a search, and opens the fitting modal to show, add or
 * change one. The search text goes into the `PagedList`, which gets its pages from
 * `ExerciseSearch` and keeps them in this component's slice. Changes come back in two ways: the
 * modals for adding and for newer exercises return a result, after which the list is loaded anew,
 * while the modal for older ones uses callbacks that replace or drop a single row.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { AppConstants } from '@core/constants/app.constants';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListState, createSlice } from '@core/state/slice';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { CustomExerciseActions } from '../custom-exercise/custom-exercise-actions';
import { ExerciseDetailsModal } from '../exercise-details/exercise-details.component';
import { ExerciseEditorComponent } from '../exercise-editor/exercise-editor.component';
import { WorkoutExerciseDetailsModal } from '../exercise-editor/workout-exercise-details.component';
import { type ExerciseModel } from '../exercise.model';
import { ExerciseSearch } from './exercise-search';

addIcons({ chevronForward });

/** All exercises available to the business, its own older ones first. */
@Component({
  selector: 'app-workout-exercises',
  imports: [IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <div class="tab-strip"><app-search-bar [pause]="500" [(text)]="list.text" /></div>
    <app-list-frame
      [list]="list"
      skeleton="line"
      [picture]="list.text() ? '' : 'assets/img/client_workouts_empty.svg'"
      [text]="list.text() ? 'No exercises found' : 'No exercises yet'"
      action="Add exercise"
      moreText="Loading more exercises..."
      (add)="add()"
    >
      @for (exercise of list.rows(); track exercise.id) {
        <button type="button" class="row plain" (click)="open(exercise)">
          <span class="name">
            <span class="row-title" [plain]="exercise.name"></span>
            @if (exercise.is_custom_exercise) {
              <span class="badge">custom</span>
            }
          </span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
  styleUrl: '../../fills-page.css',
  styles: `
    .row {
      min-height: 52px;
    }

    .name {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 8px;
      min-width: 0;
    }

    .row-title {
      min-width: 0;
    }
  `,
})
export class WorkoutExercises {
  readonly #customExercises = inject(CustomExerciseActions);
  readonly #modal = inject(ModalService);

  /**
   * Created in a field initialiser because its own field calls `inject`, which needs an injection
   * context. One instance must serve all loads: page 1 stores the business's own exercises in it,
   * and later pages are built from them.
   */
  readonly #search = new ExerciseSearch();
  /** Keeps the loaded pages for an hour, as the library rarely changes. */
  readonly #cache = createSlice(ListState<ExerciseModel>, { timeRefresh: AppConstants.TIME_REFRESH_60MINS });
  readonly list = new PagedList<ExerciseModel>({
    slice: () => this.#cache,
    load: (request) => this.#search.load(request),
    // The page size is up to the service. An empty page is the last one.
    pageSize: 1,
  });

  /**
   * Closing the editor without a result keeps the search and the loaded pages as they are.
   */
  protected async add(): Promise<void> {
    if (await this.#modal.openModal(ExerciseEditorComponent)) await this.#showAll();
  }

  protected async open(exercise: ExerciseModel): Promise<void> {
    if (exercise.is_qz_exercise) {
      if (await this.#modal.openModal(WorkoutExerciseDetailsModal, { exercise })) await this.#showAll();
      return;
    }
    // The result of this modal isn't used, as changes arrive through the two callbacks. They are
    // arrow functions, so `this` stays the list's component when the modal calls them.
    await this.#modal.openModal(ExerciseDetailsModal, {
      exercise,
      isPreview: true,
      openEditLegacy: (shown: ExerciseModel) => this.#edit(shown),
      openDeleteLegacy: (shown: ExerciseModel) => this.#remove(shown),
    });
  }

  /** Clears the search, so that the new or changed exercise is visible. */
  async #showAll(): Promise<void> {
    // Comes before the reload, so that the reload doesn't ask for the old search text.
    this.list.text.set('');
    await this.list.reload();
  }

  async #edit(exercise: ExerciseModel): Promise<void> {
    const changed = await this.#customExercises.edit(exercise);
    // Replaces the row in place, so the search text stays and no page is loaded again. A cancelled
    // edit gives nothing to replace.
    if (changed) this.list.replaceRow(changed);
  }

  async #remove(exercise: ExerciseModel): Promise<void> {
    // The row goes only after the removal has reported success, so a cancelled one leaves it in
    // the list.
    if (await this.#customExercises.remove(exercise)) this.list.dropRow(exercise);
  }
}
