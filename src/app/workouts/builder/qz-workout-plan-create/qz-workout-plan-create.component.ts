/*
 * Edits a plan as a form of keyed groups and saves it in the service's format. Child components
 * send back whole groups, which replace the old ones by key, so the form signal is the one source
 * of the plan. Saving runs in a fixed order: ask which copies to update, check the title and
 * names, merge with the latest stored plan, send, and close. Cancelling a question, failing a
 * check or failing to save leaves the modal open with the entries intact.
 */
import {
  Component,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { fields } from '@core/records/fields';
import { moveItem } from '@core/records/move-item';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { ExerciseService } from '../../library/exercise.service';
import type { EntryMode } from '../../qz-plan';
import { type SavedQzWorkout, WorkoutService } from '../../workout.service';
import { type PlanGroup, type QzPlan, areNamed, newGroup, toForm, toSave } from '../plan-form';
import { PlanGroupComponent } from '../plan-group/plan-group.component';
import { SaveConfirmNewAssignments } from '../save-confirm-new-assignments/save-confirm-new-assignments.component';
import { UpdateRecurringWorkout } from '../update-recurring-workout/update-recurring-workout.component';

/** The plan builder: creates and edits newer plans, and clients' copies of them. */
@Component({
  selector: 'app-qz-workout-plan-create-modal',
  imports: [
    FORM,
    ModalFrameComponent,
    PlanGroupComponent,
    RetryComponent,
    SaveFooterComponent,
    SortableDirective,
  ],
  templateUrl: './qz-workout-plan-create.component.html',
  styles: `
    .adds {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      padding: 16px var(--side) 0;
    }

    .adds button {
      flex: 1 0 auto;
    }
  `,
})
export class QzWorkoutPlanCreateModal {
  readonly #categories = inject(ServiceCateService);
  readonly #exercises = inject(ExerciseService);
  readonly #guard = new Guard();
  readonly #injector = inject(Injector);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #workouts = inject(WorkoutService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  /** The plan to edit, with its exercises. Undefined for a new one. */
  readonly workout = input<QzPlan>();
  /** The category of a new plan. */
  readonly categoryId = input<string>();
  /** Whether `workout` is the copy of `client`. */
  readonly assigned = input(false);
  readonly client = input<Pick<ClientModel, 'id' | 'shownName'>>();

  /** False if the exercises weren't loaded: saving would delete them. */
  protected readonly hasExercises = computed(
    () => !this.workout() || Array.isArray(this.workout()?.exercises),
  );
  /**
   * Keeps the opened and the current form. They are compared through `toSave`, because `toForm`
   * creates new random keys on each call and equal plans would otherwise look different.
   */
  protected readonly edited = new EditedForm('workout plan', {
    opened: () => toForm(this.workout(), this.categoryId()),
    // Tells a plan from a client's copy of it: plan 7 gives `7/`, its copy 12 gives `7/12`, and a
    // new plan gives `/`.
    recordId: () => `${this.workout()?.id ?? ''}/${this.workout()?.assign_id ?? ''}`,
    isReady: this.hasExercises,
    comparedValues: toSave,
    // Wrapped in a function because the `save` field is only set further down. Reading it directly
    // here would give undefined.
    save: () => this.save(),
  });
  protected readonly form = this.edited.form;
  protected readonly plan = fields(this.form);
  /**
   * A title of spaces counts as missing. Missing exercise names are handled apart, by
   * `wasSubmitted`.
   */
  protected readonly errors = new FieldErrors(() => ({ title: !this.form().qz_workout_name.trim() }));
  /**
   * Turned on by the first save that finds an unnamed exercise, so that new, empty entries aren't
   * marked before.
   */
  protected readonly wasSubmitted = signal(false);

  protected readonly categories = new Choices('workout categories', () =>
    lastValueFrom(this.#categories.getAll(ServiceConstants.WORKOUT)),
  );
  protected readonly setOptions = new Choices(
    'set measurements',
    async () => (await this.#exercises.getStaticData()).setOptions,
  );
  protected readonly groups = viewChildren(PlanGroupComponent);
  protected readonly foot = viewChild.required(SaveFooterComponent);

  /**
   * Neither load is awaited, so the form can show before the choices arrive.
   */
  constructor() {
    void this.categories.load();
    void this.setOptions.load();
  }

  /**
   * Matches by key, as a group's position may have changed by the time its change arrives. A key
   * that is gone changes nothing.
   */
  protected change(changed: PlanGroup): void {
    const replace = (group: PlanGroup) => (group.key === changed.key ? changed : group);
    this.form.update((form) => ({ ...form, groups: form.groups.map(replace) }));
  }

  protected remove({ key }: PlanGroup): void {
    this.plan.groups.update((groups) => groups.filter((group) => group.key !== key));
  }

  protected sort({ from, to }: Moved): void {
    this.plan.groups.update((groups) => moveItem(groups, from, to));
  }

  protected add(mode: EntryMode): void {
    this.plan.groups.update((groups) => [...groups, newGroup(mode)]);
    // The new group has no component until the next render, so focusing it has to wait. The
    // injector is needed because this runs outside construction.
    afterNextRender(() => this.groups().at(-1)?.focusName(), { injector: this.#injector });
  }

  protected readonly save = (): Promise<void> => this.#guard.run(() => this.#save());

  async #save(): Promise<void> {
    // Null stops the save. A new plan gives an empty object, which is truthy, so it goes on.
    const scope = await this.#askScope();
    if (!scope) return;
    if (!this.#isComplete()) return this.foot().showErrors();
    const [workout, client] = [this.workout(), this.client()];
    // The three versions, as opened, as typed and as stored now, all go through `toSave`, so that
    // they differ only where the plan does. For a plan without an id, `read` is false, as nothing
    // is stored yet.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: toSave(this.edited.opened()),
      typed: toSave(this.form()),
      read:
        workout?.id !== undefined &&
        (async () => {
          // The client's id goes along, so that the copy can be read rather than the plan itself.
          const latest = await this.#workouts.findWithDetails(
            { ...workout, id: workout.id ?? '' },
            client?.id,
          );
          // Fields that the latest version lacks keep the values from `workout`.
          return toSave(toForm({ ...workout, ...latest }));
        }),
      // The scope comes last, so its ids are added to the merged plan and win over fields of the
      // same name.
      send: (plan) => this.#workouts.updateOrCreateQz({ ...plan, ...scope }),
      together: [['exercises']],
      names: {
        qz_workout_name: 'Workout title',
        qz_start_notes: 'Starting notes',
        qz_end_notes: 'Finishing notes',
      },
      adds: this.workout() ? undefined : 'workout plan',
      rule: 'result',
      ok: `Workout ${this.workout() ? 'saved' : 'created'}`,
    });
    if (!saved) return;
    await this.handle.dismiss({ isUpdate: true });
  }

  /** Asks which existing copies to update. Returns null if the user cancels. */
  async #askScope(): Promise<Partial<SavedQzWorkout> | null> {
    // A new plan has no copies, so there is nothing to ask or to identify.
    const workout = this.workout();
    if (!workout) return {};
    const { id: workout_id = '', assign_id: assigned_id } = workout;
    if (this.assigned()) {
      const inputs = { workout, client: this.client() };
      const answer = await this.#modal.openModal(UpdateRecurringWorkout, inputs, 'modal-popup');
      if (!answer?.isConfirm) return null;
      // Without `isRecurring`, the spread adds nothing and `is_recurring` is left out of the
      // request, not sent as 0.
      return { workout_id, assigned_id, ...(answer.isRecurring && { is_recurring: 1 }) };
    }
    const assignsList = await this.#loader.during(() =>
      lastValueFrom(this.#workouts.getWorkoutAssignList(workout_id)),
    );
    // With neither clients nor events assigned, the question is skipped and the plan's id is
    // enough.
    if (!assignsList.clients_assigned.length && !assignsList.events_assigned.length) return { workout_id };
    const answer = await this.#modal.openModal(
      SaveConfirmNewAssignments,
      { workout, assignsList },
      'modal-popup',
    );
    // Closing the question without an answer cancels the whole save.
    if (!answer) return null;
    if (!answer.newAssignOnly) return { workout_id };
    const sync_adapted_client_ids = answer.adaptedToo ?? [];
    return { workout_id, edit_workout_template_sync_assigns: 1, sync_adapted_client_ids };
  }

  #isComplete(): boolean {
    // The title is checked first, so a plan that lacks both a title and a name gets no toast yet.
    if (!this.errors.check()) return false;
    if (areNamed(this.form())) return true;
    // Reaches the groups through an input, which lets them mark the names that are missing.
    this.wasSubmitted.set(true);
    this.#toast.danger('Please enter names for all exercises');
    return false;
  }
}
