import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { type ListRequest, PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { CustomExerciseForm } from '../custom-exercise/custom-exercise-form.component';
import { ExerciseDetailsModal } from '../exercise-details/exercise-details.component';
import { ExerciseEditorComponent } from '../exercise-editor/exercise-editor.component';
import { WorkoutExerciseDetailsModal } from '../exercise-editor/workout-exercise-details.component';
import { ExerciseCategoryService } from '../exercise-category.service';
import { type ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { MergedPages } from './merge-exercises';

addIcons({ chevronForward });

/** All exercises that the business can use, its own older ones first. */
@Component({
  selector: 'app-workout-exercises',
  imports: [IonIcon, ListFrameComponent, PlainDirective, SearchBarComponent],
  template: `
    <div class="tab-strip"><app-search-bar [pause]="500" [(text)]="list.text" /></div>
    <app-list-frame
      [list]="list"
      picture="assets/img/client_workouts_empty.svg"
      text="No exercises yet"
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
  readonly #categories = inject(ExerciseCategoryService);
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  /** The business's older exercises, which come all at once with the first page. */
  readonly #customs = signal<readonly object[]>([]);
  readonly list = new PagedList<ExerciseModel>({
    load: (request) => this.#load(request),
    // The service says how many a page has, and the last one is empty.
    pageSize: 1,
  });

  protected async add(): Promise<void> {
    if (await this.#modal.openModal(ExerciseEditorComponent)) await this.#showAll();
  }

  protected async open(exercise: ExerciseModel): Promise<void> {
    if (exercise.is_qz_exercise) {
      if (await this.#modal.openModal(WorkoutExerciseDetailsModal, { exercise })) await this.#showAll();
      return;
    }
    await this.#modal.openModal(ExerciseDetailsModal, {
      exercise,
      isPreview: true,
      openEditLegacy: (shown: ExerciseModel) => this.#edit(shown),
      openDeleteLegacy: (shown: ExerciseModel) => this.#remove(shown),
    });
  }

  async #load({ page, text }: ListRequest<ExerciseModel>): Promise<readonly ExerciseModel[]> {
    const library = async (number: number) =>
      rowsOf(await lastValueFrom(this.#exercises.getQzExercises({ page: number, searchTerm: text })));
    if (page === 1) {
      const customs = lastValueFrom(this.#exercises.getCustomExercises({ limit: 100_000 }));
      const [own, first] = await Promise.all([customs, library(1)]);
      this.#customs.set(rowsOf(own));
      const pages = new MergedPages(this.#customs(), text);
      return pages.rows(1, pages.libraryPage(1) ? first : []);
    }
    const pages = new MergedPages(this.#customs(), text);
    const number = pages.libraryPage(page);
    return pages.rows(page, number ? await library(number) : []);
  }

  /** What was made or changed must be seen, whatever was searched before. */
  async #showAll(): Promise<void> {
    this.list.text.set('');
    await this.list.reload();
  }

  async #edit(exercise: ExerciseModel): Promise<void> {
    const exerciseCategories = await this.#loader.during(() => this.#categories.getAll());
    const inputs = { exercise, exerciseCategories };
    const changed = (await this.#modal.openModal(CustomExerciseForm, inputs))?.exerciseChanged;
    if (changed) this.list.changed(changed);
  }

  async #remove(exercise: ExerciseModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirmation',
        message: 'Are you sure you want to remove this custom exercise?',
        no: 'Cancel',
        yes: 'OK',
      },
      send: () => this.#exercises.deleteCustomExercise(exercise.id),
      rule: 'result',
    });
    if (removed) this.list.removed(exercise);
  }
}
