/*
 * Offers exercises in a modal, found either by text or by a category of the chosen tab, and
 * dismisses with the one that was picked. A single paged list serves all tabs: its loader looks at
 * the current tab and hands the request to the text search or to the category loader. The category
 * tabs first need the choices from the exercise service, which fill the select and supply a
 * default category. Previewing opens a second modal on top and leaves this one open.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand, playCircleOutline } from 'ionicons/icons';
import { Choices } from '@core/data/choices';
import { type ListRequest, PagedList } from '@core/data/paged-list';
import { RefusedRead } from '@core/data/read-reply';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { ExerciseDetailsModal } from '../../library/exercise-details/exercise-details.component';
import { WorkoutExerciseDetailsModal } from '../../library/exercise-editor/workout-exercise-details.component';
import type { ExerciseField } from '../../library/exercise-options.model';
import type { ExerciseModel } from '../../library/exercise.model';
import { ExerciseService } from '../../library/exercise.service';
import { ExerciseSearch } from '../../library/exercises/exercise-search';
import { CategoryExercises } from './category-exercises';

// The template refers to these icons by name, which works only once they are registered.
addIcons({ chevronExpand, playCircleOutline });

/**
 * The template compares the tab with this same text as a literal, so the two have to change
 * together.
 */
const SEARCH = 'search_exs';
/**
 * Apart from the search key, each key is used twice: to find the field with the same `value` among
 * the loaded choices, and as the section of the exercise request. Renaming one breaks both.
 */
const TABS = [
  { key: SEARCH, title: 'Search' },
  { key: 'qz_type_of_movement', title: 'Type' },
  { key: 'qz_primary_muscles', title: 'Primary Muscles' },
  { key: 'qz_movement_patterns', title: 'Patterns' },
  { key: 'qz_plan_movements', title: 'Planes' },
] as const;
type Tab = (typeof TABS)[number]['key'];

/** Lets the trainer choose an exercise for a plan, by name or by option. */
@Component({
  selector: 'app-selection-exercise-by-category',
  imports: [
    FormsModule,
    IonIcon,
    ListFrameComponent,
    ModalFrameComponent,
    PlainDirective,
    SearchBarComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame title="Browse exercises" [isBare]="true">
      <div slot="below" class="below">
        <app-segment [options]="tabs" [(chosen)]="tab" />
        @if (tab() === 'search_exs') {
          <app-search-bar [pause]="500" [(text)]="list.text" />
        } @else if (options(); as options) {
          <label class="pick strip">
            <select aria-label="Category" [ngModel]="category()" (ngModelChange)="choose($event)">
              @for (option of options; track option) {
                <option [value]="option">{{ option }}</option>
              }
            </select>
            <ion-icon name="chevron-expand" />
          </label>
        }
      </div>
      <app-list-frame
        ngProjectAs="app-list-frame"
        [list]="list"
        skeleton="line"
        picture="assets/img/client_workouts_empty.svg"
        text="No exercises found"
        moreText="Loading more exercises..."
      >
        @for (exercise of list.rows(); track exercise.id) {
          <div class="row plain" [class.active]="exercise.id === selectedId()">
            <span class="name">
              <button
                type="button"
                class="row-title row-opener"
                [plain]="exercise.name"
                (click)="select(exercise)"
              ></button>
              @if (exercise.is_custom_exercise) {
                <span class="badge">custom</span>
              }
            </span>
            <button
              type="button"
              class="icon-button"
              [attr.aria-label]="'Preview ' + exercise.name"
              (click)="preview(exercise)"
            >
              <ion-icon name="play-circle-outline" />
            </button>
          </div>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
  styles: `
    .below {
      display: flow-root;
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
      text-align: left;
    }

    .icon-button {
      position: relative;
      font-size: 26px;
    }
  `,
})
export class SelectionExerciseByCategory {
  readonly #exercises = inject(ExerciseService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly exercise: ExerciseModel }>();

  protected readonly tabs = TABS;
  protected readonly tab = signal<Tab | null>(SEARCH);
  /**
   * Only highlights the picked row; the result of the modal is the exercise itself.
   */
  protected readonly selectedId = signal<string | null>(null);

  readonly #fields = new Choices<ExerciseField>(
    'categories',
    async () => (await this.#exercises.getStaticData(true)).exerciseFields,
  );
  /**
   * Undefined as long as no loaded field matches the tab, in which case the template leaves out
   * the select.
   */
  protected readonly options = computed(
    () => this.#fields.rows().find(({ value }) => value === this.tab())?.options,
  );
  /** The selected category in each tab. */
  readonly #chosen = signal<Partial<Record<Tab, string>>>({});
  /**
   * The trainer's own selection wins, otherwise the first option counts. With options 'Push' and
   * 'Pull' and nothing selected this is 'Push', the entry the select then shows. It is undefined
   * when there are no options either.
   */
  protected readonly category = computed(() => this.#chosen()[this.tab() ?? SEARCH] ?? this.options()?.at(0));

  readonly #search = new ExerciseSearch();
  readonly #byCategory = new CategoryExercises();
  protected readonly list = new PagedList<ExerciseModel>({
    load: (request) => this.#load(request),
    // These are the signals that `#load` reads to decide what to fetch. If it comes to read
    // another one, that belongs here too.
    dependsOn: () => [this.tab(), this.category()],
    // The page size is up to the service. An empty page is the last one.
    pageSize: 1,
  });

  /**
   * Both loads start without waiting for each other. The search tab doesn't need the choices, and
   * `#load` makes sure of them for the other tabs.
   */
  constructor() {
    void this.#fields.load();
    void this.list.enter();
  }

  protected choose(category: string): void {
    const tab = this.tab();
    // Copies the record and replaces only this tab's entry, so returning to another tab finds its
    // earlier category again.
    if (tab) this.#chosen.update((chosen) => ({ ...chosen, [tab]: category }));
  }

  protected async select(exercise: ExerciseModel): Promise<void> {
    // Set before dismissing, so that the row is already marked while the modal closes.
    this.selectedId.set(exercise.id);
    await this.handle.dismiss({ exercise });
  }

  protected async preview(exercise: ExerciseModel): Promise<void> {
    // Exercises without the flag open in a plain preview with its actions hidden. Flagged ones
    // open in a modal that can change them, hence the check of its result.
    if (!exercise.is_qz_exercise) {
      await this.#modal.openModal(ExerciseDetailsModal, { exercise, isPreview: true, hideAllActions: true });
    } else if (await this.#modal.openModal(WorkoutExerciseDetailsModal, { exercise })) {
      // The exercise was edited or deleted.
      await this.list.reload();
    }
  }

  async #load(request: ListRequest<ExerciseModel>): Promise<readonly ExerciseModel[]> {
    const tab = this.tab();
    if (!tab || tab === SEARCH) return this.#search.load(request);
    // The load started in the constructor may still be running or may have failed, so it is
    // requested again here and awaited.
    if (!this.#fields.isLoaded()) await this.#fields.load();
    // Returning an empty array instead would pass for the last page and show 'No exercises found'
    // although the choices never arrived.
    if (!this.#fields.isLoaded()) throw new RefusedRead();
    // Read after the wait, because the default category comes from the loaded options.
    const category = this.category();
    // Page 1 fetches all rows of the category and later pages are cut from them, 20 at a time.
    // With 45 rows, pages 1 to 3 have 20, 20 and 5, and page 4 is empty, which ends the list.
    return category ? this.#byCategory.load(tab, category, request.page) : [];
  }
}
