/*
 * Turns a plan entry into a form, lets the trainer change its sets, measurements and superset, and
 * hands the result back as an entry when closing. The form exists only once the default sets have
 * loaded, since exercises without sets are filled from them. Closing does not store the plan. The
 * exception is a deletion from the library while adding sub exercises: the plan is then stored at
 * once, and the modal goes on with the stored plan and a corrected position.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { add, ellipsisVertical, playCircleOutline, trashOutline } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ExerciseDetailsModal } from '../../library/exercise-details/exercise-details.component';
import { SetTableComponent } from '../../sets/set-table.component';
import { type SetTable, withColumn } from '../../sets/sets';
import { ChooseExercisesModal } from '../choose-exercises/choose-exercises.component';
import { OlderPlan } from '../older-plan';
import { PlanEntry, withoutExercises } from '../plan-entry';
import { REMOVE_EXERCISE } from '../questions';
import { injectSetBasics } from '../set-basics';
import {
  type ExerciseForm,
  aligned,
  countsFor,
  exerciseKinds,
  measurementsFor,
  toEntry,
  toForm,
  withAdded,
} from './exercise-form';
import { ExerciseMeasurementSelectionPopup } from './measurement-popup.component';

addIcons({ add, ellipsisVertical, playCircleOutline, trashOutline });

/** The edited or removed exercise, and its position in the plan. */
export interface EditedExercise {
  /**
   * Index in the plan as last stored. It can be lower than the position passed in, if exercises
   * before this one were deleted meanwhile.
   */
  readonly position: number;
  readonly exercise: PlanEntry;
  readonly isDelete?: true;
}

/** Edits the sets of an exercise in an older plan, including its superset. */
@Component({
  selector: 'app-exercise-edit-modal',
  imports: [FORM, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent, SetTableComponent],
  templateUrl: './exercise-edit.component.html',
  styleUrl: './exercise-edit.component.css',
})
export class ExerciseEditModal implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<EditedExercise>();
  readonly exercise = input(new PlanEntry());
  readonly workout = input(new OlderPlan());
  /** The position in the plan, needed as an exercise may occur twice. */
  readonly position = input(0);
  /** Saves the plan right away. Returns the saved plan, or null if that failed. */
  readonly store = input<(plan: OlderPlan) => Promise<OlderPlan | null>>(() => Promise.resolve(null));

  protected readonly kinds = exerciseKinds;
  protected readonly basics = injectSetBasics();
  readonly #defaults = this.basics.defaults.record;
  /**
   * Null until the defaults are there, so the form can't be built from incomplete data.
   */
  readonly #before = computed(() => {
    const defaults = this.#defaults();
    return defaults ? toForm(this.exercise(), defaults) : null;
  });
  /** Keeps no draft, as `recordId` is missing: the plan's form has one. */
  protected readonly edited = new EditedForm('exercise', {
    opened: () => ({ form: this.#before() }),
    // Wrapped in a function because the `save` field is initialised further down and is still
    // undefined at this point.
    save: () => this.save(),
  });
  protected readonly form = fields(this.edited.form).form;
  /**
   * Without a form the count is 0, which gives the usual 30 choices. An exercise with 35 sets gets
   * 35, so its own number can be shown.
   */
  protected readonly counts = computed(() => countsFor(this.form()?.count ?? 0));
  /**
   * Follows the inputs, but can be overwritten: `#saveWithout` sets the stored plan and the
   * shifted position here, as inputs can't be written from inside.
   */
  readonly #plan = linkedSignal(() => ({ workout: this.workout(), position: this.position() }));

  ngOnInit(): void {
    void this.basics.defaults.load();
    void this.basics.types.load();
  }

  protected readonly save = (): unknown => this.#close();

  protected change(changes: Partial<ExerciseForm>): void {
    // Realigned after each change, so that the tables of the whole superset fit the new kind or
    // count. Going from 3 to 5 sets gives each part five rows, and a circuit leaves one.
    this.form.update((form) => form && aligned({ ...form, ...changes }));
  }

  protected write(index: number, sets: SetTable): void {
    // Replaces the table of one part only. Index 0 is the exercise itself, and the others are its
    // sub exercises.
    this.form.update(
      (form) => form && { ...form, parts: form.parts.with(index, { ...form.parts[index], sets }) },
    );
  }

  protected async openExerciseMeasurementSelectionPopup(index: number, column: number): Promise<void> {
    const { types } = this.basics;
    // The names may still be loading from `ngOnInit`, so this waits for them. If they are missing
    // even then, the popup does not open.
    if (!types.isLoaded()) await this.#loader.during(types.load);
    const [sets, names] = [this.form()?.parts[index].sets, types.record()];
    if (!sets || !names) return;
    const inputs = { measurements: measurementsFor(sets, names) };
    const chosen = await this.#modal.openModal(ExerciseMeasurementSelectionPopup, inputs, 'modal-popup');
    if (chosen) this.write(index, withColumn(sets, column, chosen.measurement, true));
  }

  protected openActions(): Promise<void> {
    return this.#menu.open(this.exercise().name, [
      { text: 'Add sub exercise', icon: 'add', act: () => this.#addSubs() },
      { text: 'View exercise', icon: 'play-circle-outline', act: () => this.view(this.exercise()) },
      { text: 'Remove exercise', icon: 'trash-outline', isDanger: true, act: () => this.#remove() },
    ]);
  }

  protected async view(exercise: PlanEntry): Promise<void> {
    await this.#modal.openModal(ExerciseDetailsModal, { exercise });
  }

  protected async removeSub(index: number): Promise<void> {
    if ((await this.#alert.ask(REMOVE_EXERCISE)) !== 'yes') return;
    this.form.update((form) => form && { ...form, parts: form.parts.toSpliced(index, 1) });
  }

  async #remove(): Promise<void> {
    if ((await this.#alert.ask(REMOVE_EXERCISE)) === 'yes') await this.#close(true);
  }

  /**
   * Cancelling the choice may still report deleted exercises, in which case `exercises` falls back
   * to an empty list. Deletions are stored before the new parts join the form, so the additions
   * are not part of that save.
   */
  async #addSubs(): Promise<void> {
    const chosen = await this.#modal.openModal(ChooseExercisesModal);
    const defaults = this.#defaults();
    if (!chosen || !defaults) return;
    const { deletedCustomExerciseIds: deleted, exercises = [] } = chosen;
    if (deleted.length) await this.#saveWithout(deleted);
    this.form.update((form) => form && withAdded(form, exercises, defaults));
  }

  /** Saves the plan without exercises that have just been deleted from the library. */
  async #saveWithout(deleted: readonly string[]): Promise<void> {
    // The first part stays even if it was deleted, because `toEntry` needs a main exercise. That
    // case ends with the modal being closed below.
    this.form.update(
      (form) =>
        form && {
          ...form,
          parts: form.parts.filter(({ exercise }, index) => !index || !deleted.includes(exercise.id)),
        },
    );
    const form = this.form();
    if (!form) return;
    const { workout, position } = this.#plan();
    // The entry with the edits made so far goes into the plan, so this also stores them, not just
    // the deletion.
    const exercises = (workout.exercises ?? []).with(position, toEntry(form));
    const stored = await this.store()(workout.withExercises(withoutExercises(exercises, deleted)));
    if (!stored) return;
    // Counts the exercises that remain before this one. At position 3, with one of the three
    // before it deleted, the new position is 2.
    const before = withoutExercises(exercises.slice(0, position), deleted);
    this.#plan.set({ workout: stored, position: before.length });
    // The edited exercise itself is gone from the plan, so the modal closes without a result.
    if (deleted.includes(this.exercise().id)) await this.handle.dismiss();
  }

  async #close(isDelete?: true): Promise<void> {
    const form = this.form();
    // Without a form, as before the defaults have loaded, the exercise is returned as it came in.
    const exercise = form ? toEntry(form) : this.exercise();
    await this.handle.dismiss({ position: this.#plan().position, exercise, ...(isDelete && { isDelete }) });
  }
}
