/*
 * Edits a plan in a form: adding and moving exercises only change the form, while editing or
 * removing one also saves at once. Every save passes through `#store`, which merges the plan with
 * its latest stored state and then makes the sent plan the new `opened` one. `close` hands
 * `opened` back, so the caller gets the last saved plan and not the unsaved changes.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  checkmarkOutline,
  chevronForward,
  createOutline,
  playCircleOutline,
  swapVerticalOutline,
  trashOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { moveItem } from '@core/records/move-item';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { AddButtonComponent } from '@core/ui/add-button/add-button.component';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { ExerciseDetailsModal } from '../../library/exercise-details/exercise-details.component';
import { ExerciseMediaComponent } from '../../library/exercise-media.component';
import { toSavedExercises } from '../../plan-exercise';
import { WorkoutService } from '../../workout.service';
import { ChooseExercisesModal } from '../choose-exercises/choose-exercises.component';
import { ExerciseEditModal } from '../exercise-edit/exercise-edit.component';
import { OlderPlan } from '../older-plan';
import { type PlanEntry, withoutExercises } from '../plan-entry';
import { REMOVE_EXERCISE } from '../questions';

// Icons are looked up by name, so the ones used as 'trash-outline' and the like must be registered
// before they are shown.
addIcons({
  checkmarkOutline,
  chevronForward,
  createOutline,
  playCircleOutline,
  swapVerticalOutline,
  trashOutline,
});

/** The fields of a plan that are saved. */
const contentOf = ({ name, service_category_id, exercises = [] }: OlderPlan) => ({
  name,
  service_category_id,
  exercises: toSavedExercises(exercises),
});

/**
 * Shown in place of the plain message if the plan has assigned clients.
 */
const SAVED_BUT_ASSIGNED =
  'Workout saved. Clients who already have it will keep the old version until you assign it again in Clients, under Training.';

/** Edits an older plan: its name, category and exercises. */
@Component({
  selector: 'app-workout-edit-modal',
  imports: [
    AddButtonComponent,
    ExerciseMediaComponent,
    FORM,
    IonIcon,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
    SortHandleComponent,
    SortableDirective,
  ],
  templateUrl: './workout-edit.component.html',
  styleUrl: './workout-edit.component.css',
})
export class WorkoutEditModal {
  readonly #alert = inject(AlertService);
  readonly #categories = inject(ServiceCateService);
  readonly #menu = inject(ActionMenuService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #workouts = inject(WorkoutService);

  /**
   * `workoutEdited` is a new object after a save, and callers can compare it with the plan they
   * passed in to tell whether anything was saved.
   */
  readonly handle = injectModal<{
    readonly workoutEdited: OlderPlan;
    readonly hasDeletedCustomExercise: boolean;
  }>();
  readonly workout = input(new OlderPlan());

  protected readonly edited = new EditedForm('workout plan', {
    opened: () => this.workout(),
    recordId: () => `older/${this.workout().id}`,
    save: () => this.save(),
  });
  protected readonly record = this.edited.form;
  protected readonly plan = fields(this.record);
  readonly #hasDeletedCustomExercise = signal(false);
  protected readonly reorderDisabled = signal(true);
  protected readonly categories = new Choices('categories', () =>
    lastValueFrom(this.#categories.getAll('workout')),
  );
  /** Includes the plan's current category even if the list couldn't be loaded. */
  protected readonly choices = computed(() => {
    // If the plan has category 7 and the list holds only 1 and 2, category 7 is added at the end
    // with the name stored in the plan. A plan without a category gets the list as it is.
    const { service_category_id: id, service_category_name: name } = this.workout();
    const rows = this.categories.rows();
    return !id || rows.some((category) => category.id === id)
      ? rows
      : [...rows, { id, name: name ?? undefined }];
  });

  constructor() {
    // Not awaited: the form can be used while the categories load, and `choices` covers the gap.
    void this.categories.load();
  }

  protected readonly save = (): Promise<void> => this.#save(this.record());

  protected move({ from, to }: Moved): void {
    this.#setExercises(moveItem(this.#exercises, from, to));
  }

  protected openActions(entry: PlanEntry, position: number): Promise<void> {
    return this.#menu.open(entry.name, [
      {
        text: 'View',
        icon: 'play-circle-outline',
        act: () => this.#modal.openModal(ExerciseDetailsModal, { exercise: entry }),
      },
      { text: 'Edit', icon: 'create-outline', act: () => this.#edit(entry, position) },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(position) },
    ]);
  }

  protected async add(): Promise<void> {
    // Nothing comes back if the user leaves without a result, and the plan then stays as it is.
    const chosen = await this.#modal.openModal(ChooseExercisesModal);
    if (!chosen) return;
    const { exercises = [], deletedCustomExerciseIds: deleted } = chosen;
    if (deleted.length) this.#hasDeletedCustomExercise.set(true);
    // Deleted exercises leave the plan even if no new one was chosen. With A and B in the plan, B
    // deleted and C chosen, the form holds A and C. Nothing is saved yet.
    if (exercises.length || deleted.length)
      this.#setExercises([...withoutExercises(this.#exercises, deleted), ...exercises]);
  }

  async #edit(exercise: PlanEntry, position: number): Promise<void> {
    const edited = await this.#modal.openModal(ExerciseEditModal, {
      exercise,
      position,
      workout: this.record(),
      // Lets the exercise editor save the whole plan while it is still open. It gets the stored
      // plan back, or null if saving failed, in which case the flag isn't set.
      store: async (plan: OlderPlan) => {
        const stored = await this.#store(plan);
        if (!stored) return null;
        this.#hasDeletedCustomExercise.set(true);
        return stored;
      },
    });
    if (!edited) return;
    if (edited.isDelete) {
      // The exercise is removed at the position the editor returns, which takes the place of the
      // one passed in.
      await this.#saveWithout(edited.position);
      return;
    }
    // If saving fails, the form keeps the changes.
    this.#setExercises(this.#exercises.with(edited.position, edited.exercise));
    // A successful save also closes this form.
    await this.save();
  }

  async #remove(position: number): Promise<void> {
    // Any answer other than 'yes' leaves the plan alone.
    if ((await this.#alert.ask(REMOVE_EXERCISE)) === 'yes') await this.#saveWithout(position);
  }

  #saveWithout(position: number): Promise<void> {
    // Saves a copy without the exercise instead of changing the form first, unlike `#edit`.
    // `toSpliced` returns a new list, so the form's own list is untouched.
    return this.#save(this.record().withExercises(this.#exercises.toSpliced(position, 1)));
  }

  async #save(plan: OlderPlan): Promise<void> {
    // The form only closes if the plan was stored; otherwise the user can try again.
    if (await this.#store(plan)) await this.close();
  }

  /** Returns the saved plan, including changes made by others in the meantime, or null if saving failed. */
  async #store(plan: OlderPlan): Promise<OlderPlan | null> {
    const opened = this.edited.opened();
    const typed = contentOf(plan);
    // `read` replaces `latest` and `send` replaces `sent`. Both are kept outside the callbacks
    // because the merge only handles the saved fields, while full plans are needed afterwards.
    let latest = opened;
    let sent = plan;
    const saved = await this.#merges.save({
      form: this.edited,
      opened: contentOf(opened),
      typed,
      read: async () => {
        // Freshly read fields win over the opened ones, and fields missing from the answer keep
        // their opened value.
        latest = new OlderPlan({ ...opened, ...(await this.#workouts.findWithDetails(opened)) });
        return contentOf(latest);
      },
      send: ({ exercises, ...merged }) => {
        // The merged exercises are in the saved format, but the plan needs full entries. If the
        // merge returned the very list that was typed, the entries come from the user's plan;
        // otherwise they come from the latest one. This depends on comparing the same array
        // object, so `typed` must not be rebuilt here.
        const source = exercises === typed.exercises ? plan : latest;
        // The merged name and category replace the typed ones, while fields outside the merge come
        // from the user's plan.
        sent = new OlderPlan({ ...plan, ...merged, exercises: source.exercises });
        return this.#workouts.updateWorkout(sent);
      },
      names: { name: 'Workout name' },
      ok: this.workout().assigned_clients?.length ? SAVED_BUT_ASSIGNED : 'Workout saved',
      refused: 'An error occurred. Please try again',
    });
    if (!saved) return null;
    // Makes the sent plan the baseline of the next merge. Without this, a second save would
    // compare against an outdated plan, and `close` would return the old one.
    this.edited.opened.set(sent);
    return sent;
  }

  get #exercises(): readonly PlanEntry[] {
    return this.record().exercises ?? [];
  }

  #setExercises(exercises: readonly PlanEntry[]): void {
    // Sets a new plan object instead of changing the current one, so everything that reads the
    // signal updates.
    this.record.update((plan) => plan.withExercises(exercises));
  }

  protected readonly close = (): Promise<boolean> =>
    this.handle.dismiss({
      workoutEdited: this.edited.opened(),
      hasDeletedCustomExercise: this.#hasDeletedCustomExercise(),
    });
}
