/*
 * Collects exercises from three tabs, each backed by its own paged list, into one shared selection
 * that outlives a change of tab. Rows are toggled, viewed, edited or removed through a menu, and
 * each change is copied into the lists, the created exercises and the selection, as all of them
 * hold rows of their own. Closing reports the ids of deleted exercises in either case, and the new
 * plan entries only if the user confirms.
 */
import { Component, type OnInit, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  checkmarkOutline,
  createOutline,
  ellipsisVertical,
  playCircleOutline,
  removeCircleOutline,
  trashOutline,
} from 'ionicons/icons';
import { map, of } from 'rxjs';
import { Choices } from '@core/data/choices';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { selectedCount } from '@core/records/selection-summary';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FORM } from '@core/ui/form';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { ExerciseCategorySelectionModal } from '../../library/category-selection/exercise-category-selection.component';
import { CustomExerciseActions } from '../../library/custom-exercise/custom-exercise-actions';
import { ExerciseDetailsModal } from '../../library/exercise-details/exercise-details.component';
import type { ExerciseCategoryModel } from '../../library/exercise-category.model';
import { ExerciseCategoryService } from '../../library/exercise-category.service';
import { ExerciseMediaComponent } from '../../library/exercise-media.component';
import { ExerciseModel } from '../../library/exercise.model';
import { ExerciseService } from '../../library/exercise.service';
import { type PlanEntry, newEntry } from '../plan-entry';
import { injectSetBasics } from '../set-basics';

addIcons({
  checkmarkOutline,
  createOutline,
  ellipsisVertical,
  playCircleOutline,
  removeCircleOutline,
  trashOutline,
});

type Tab = 'search_exercises_tab' | 'browse_by_body_part_tab' | 'custom_exercises_tab';

const TABS: readonly SegmentOption<Tab>[] = [
  { key: 'search_exercises_tab', title: 'Search Exercises' },
  { key: 'browse_by_body_part_tab', title: 'Browse by body part' },
  { key: 'custom_exercises_tab', title: 'Custom Exercises' },
];

const pageSize = 20;

/**
 * The flag comes after the spread, so it wins over whatever the data says. `openActions` relies on
 * it to offer Edit and Remove.
 */
class CustomExercise extends ExerciseModel {
  constructor(data: object = {}) {
    super({ ...data, is_custom_exercise: true });
  }
}

export interface ChosenExercises {
  /** The new entries for the plan, in the order of selection. Undefined if the user cancelled. */
  readonly exercises?: readonly PlanEntry[];
  /** The business's own exercises that were deleted while choosing. */
  readonly deletedCustomExerciseIds: readonly string[];
}

/** Lets the trainer choose exercises for an older plan, from the library and the business's own. */
@Component({
  selector: 'app-choose-exercises-modal',
  imports: [
    ExerciseMediaComponent,
    FORM,
    IonIcon,
    ListFrameComponent,
    ModalFrameComponent,
    RetryComponent,
    SearchBarComponent,
    SegmentComponent,
  ],
  templateUrl: './choose-exercises.component.html',
  styleUrl: './choose-exercises.component.css',
})
export class ChooseExercisesModal implements OnInit {
  readonly #categories = inject(ExerciseCategoryService);
  readonly #customExercises = inject(CustomExerciseActions);
  readonly #exercises = inject(ExerciseService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<ChosenExercises>();

  protected readonly tabs = TABS;
  protected readonly tab = signal<Tab | null>('search_exercises_tab');
  protected readonly typed = signal('');
  protected readonly categories = new Choices('categories', () => this.#categories.getAll());
  readonly #category = signal<ExerciseCategoryModel | null>(null);
  /**
   * Until the trainer picks a category, the first loaded one counts as chosen. It is undefined
   * while no categories are loaded.
   */
  protected readonly category = computed(() => this.#category() ?? this.categories.rows().at(0));
  readonly #basics = injectSetBasics();

  /** Exercises created here. They are listed last, so that they are easy to find. */
  readonly #created = signal<readonly ExerciseModel[]>([]);
  /**
   * Grows with each confirmed removal and is handed over by both `leave` and `addSelected`.
   */
  readonly #deletedIds = signal<readonly string[]>([]);
  protected readonly selected = signal<readonly ExerciseModel[]>([]);
  protected readonly selectedIds = computed(() => new Set(this.selected().map(({ id }) => id)));

  readonly #lists: Readonly<Record<Tab, PagedList<ExerciseModel>>> = {
    search_exercises_tab: new PagedList({
      // An empty text gives an empty result without a request, so the tab starts blank instead of
      // listing the whole library.
      load: ({ text, offset }) =>
        text
          ? this.#exercises
              .getAll({ search: text, offset })
              .pipe(map((reply) => rowsOf(reply).map((row) => new ExerciseModel(row))))
          : of([]),
      pageSize,
    }),
    browse_by_body_part_tab: new PagedList({
      load: ({ offset }) => this.#exercises.getAll({ category_id: this.category()?.id, offset }),
      record: ExerciseModel,
      // The same id that `load` sends, so the list depends on the category and not on the rest of
      // the modal's state.
      dependsOn: () => this.category()?.id,
      pageSize,
    }),
    custom_exercises_tab: new PagedList({
      load: ({ offset }) => this.#exercises.getCustomExercises({ offset }),
      record: CustomExercise,
      // A created exercise may also arrive in a page from the server, so it is taken out of the
      // rows before being added at the end. With rows 9, 1, 2 and 9 created here, the list shows
      // 1, 2, 9 and no duplicate.
      arrange: (rows) => {
        const created = new Set(this.#created().map(({ id }) => id));
        return [...rows.filter(({ id }) => !created.has(id)), ...this.#created()];
      },
      pageSize,
    }),
  };
  /**
   * `tab` can be null by its type, in which case the search list stands in.
   */
  protected readonly list = computed(() => this.#lists[this.tab() ?? 'search_exercises_tab']);
  protected readonly emptyText = computed(() => {
    if (this.tab() === 'custom_exercises_tab') return 'No custom exercises found';
    // Looks at the text the list searches for, not at `typed`. Without such a text the message
    // stays empty rather than claiming that nothing was found.
    return this.list().text() ? 'No exercises found' : '';
  });

  async ngOnInit(): Promise<void> {
    const { search_exercises_tab, browse_by_body_part_tab, custom_exercises_tab } = this.#lists;
    void this.#basics.defaults.load();
    void search_exercises_tab.enter();
    void custom_exercises_tab.enter();
    // The body part list has to wait for the categories, as its request takes the id of the first
    // one. Entered earlier, it would ask with an undefined category. The other lists don't depend
    // on this and start at once.
    await this.categories.load();
    await browse_by_body_part_tab.enter();
  }

  protected countText(count: number): string {
    return selectedCount(count, 'exercise');
  }

  /**
   * Leaves out `exercises`, which tells the caller that the user cancelled. Deleted ids are still
   * passed on, because cancelling does not bring those exercises back. As an arrow function it
   * keeps `this` when handed over as a callback.
   */
  protected readonly leave = (): unknown =>
    this.handle.dismiss({ deletedCustomExerciseIds: this.#deletedIds() });

  protected addSelected(): unknown {
    // Entries are built only now, from the selected rows, so edits made after selecting are
    // included.
    const defaults = this.#basics.defaults.record();
    return this.handle.dismiss({
      exercises: this.selected().map((exercise) => newEntry(exercise, defaults)),
      deletedCustomExerciseIds: this.#deletedIds(),
    });
  }

  /** Keeps the results while the search text is empty, such as before typing a new one. */
  protected search(text: string): void {
    this.typed.set(text);
    // The list gets the trimmed text while `typed` keeps what was entered: " squat " searches for
    // "squat".
    if (text.trim()) this.#lists.search_exercises_tab.text.set(text.trim());
  }

  protected async chooseCategory({ id }: ExerciseCategoryModel): Promise<void> {
    const inputs = { categories: this.categories.rows(), selectedId: id };
    const picked = await this.#modal.openModal(ExerciseCategorySelectionModal, inputs);
    // Closing the selection without a pick keeps the current category.
    if (picked) this.#category.set(picked.category);
  }

  protected toggle(exercise: ExerciseModel): void {
    // Adds at the end, which keeps the order of selection. With 1 and 2 selected, toggling 1 twice
    // gives 2 and then 2, 1.
    this.selected.update((selected) =>
      this.selectedIds().has(exercise.id)
        ? selected.filter(({ id }) => id !== exercise.id)
        : [...selected, exercise],
    );
  }

  protected openActions(exercise: ExerciseModel): Promise<void> {
    const isChosen = this.selectedIds().has(exercise.id);
    // Edit and Remove are offered for the business's own exercises only; Select and View carry no
    // such condition.
    const isShown = exercise.is_custom_exercise;
    return this.#menu.open(exercise.name, [
      {
        text: isChosen ? 'Unselect' : 'Select',
        icon: isChosen ? 'remove-circle-outline' : 'checkmark-outline',
        act: () => this.toggle(exercise),
      },
      { text: 'View', icon: 'play-circle-outline', act: () => this.#view(exercise) },
      { text: 'Edit', icon: 'create-outline', isShown, act: () => this.edit(exercise) },
      { text: 'Remove', icon: 'trash-outline', isShown, isDanger: true, act: () => this.#remove(exercise) },
    ]);
  }

  /**
   * Null stands for a new exercise. It joins `#created`, from where `arrange` lists it, but it is
   * not selected automatically. Without a result, nothing changes.
   */
  protected async edit(exercise: ExerciseModel | null): Promise<void> {
    const changed = await this.#customExercises.edit(exercise);
    if (!changed) return;
    if (exercise) this.#replace(changed);
    else this.#created.update((created) => [...created, changed]);
  }

  async #view(exercise: ExerciseModel): Promise<void> {
    const seen = await this.#modal.openModal(ExerciseDetailsModal, { exercise });
    // The details may hand back a changed exercise, which then has to replace the old one
    // everywhere, just as after an edit.
    if (seen?.exerciseChanged) this.#replace(seen.exerciseChanged);
  }

  async #remove(exercise: ExerciseModel): Promise<void> {
    // Without a confirmed removal, the local state stays as it is.
    if (!(await this.#customExercises.remove(exercise))) return;
    const isOther = ({ id }: ExerciseModel) => id !== exercise.id;
    this.#deletedIds.update((ids) => [...ids, exercise.id ?? '']);
    this.#created.update((created) => created.filter(isOther));
    // Dropped from the selection too, or `addSelected` would put a deleted exercise into the plan.
    this.selected.update((selected) => selected.filter(isOther));
    this.#lists.custom_exercises_tab.dropRow(exercise);
  }

  #replace(exercise: ExerciseModel): void {
    // Matches by id and keeps each row's place. Rows without a match are returned unchanged, so it
    // can run on collections that don't contain the exercise.
    const replace = (rows: readonly ExerciseModel[]) =>
      rows.map((other) => (other.id === exercise.id ? exercise : other));
    this.#created.update(replace);
    // `addSelected` builds its entries from these objects, so a stale one would carry the old data
    // into the plan.
    this.selected.update(replace);
    for (const list of Object.values(this.#lists)) list.replaceRow(exercise);
  }
}
