/*
 * Holds the state and actions shared by the modals that show one workout plan. The inputs give the
 * plan, the client and the page's callbacks; computed signals derive the plan's status from them,
 * and `lists` names what has to load, which `ngOnInit` starts. Subclasses supply the exercise
 * mapping, the record's id and the editing and recording screens. An action opens a menu or
 * another modal, and a reported change closes the preview with `isUpdate` or `isDelete` for its
 * opener.
 */
import { Directive, type OnInit, computed, inject, input } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { Choices } from '@core/data/choices';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { OneRecord } from '@core/data/one-record';
import type { Part } from '@core/data/part';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { subjectClientId } from '@core/people/subject-client-id';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { toDay } from '@core/records/days';
import { markup } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import { StorageService } from '@core/session/storage.service';
import type { AssignedPlan } from '../assigned-plan';
import { AssignWorkoutPlan } from '../assigning/assign-workout-plan/assign-workout-plan.component';
import { PlanMenus } from '../assigning/plan-menus/plan-menus.service';
import type { DuplicatePlan } from '../assigning/plan-menus/duplicate-plan.component';
import { ShiftWorkoutAssignedDateModal } from '../assigning/shift-assigned-date/shift-assigned-date.component';
import { WorkoutGraph } from '../recording/graph/workout-graph.component';
import type { ExerciseModel } from '../library/exercise.model';
import { ANOTHER, recordQuestions } from '../recording/moved-record';
import { WorkoutHistoryService } from '../workout-history.service';
import { WorkoutModel } from '../workout.model';
import { WorkoutService } from '../workout.service';

/** A plan of the library, or a client's copy. */
export type PreviewedPlan = AssignedPlan &
  Pick<WorkoutModel, 'service_category_id' | 'service_category_name' | 'qz_start_notes' | 'qz_end_notes'> & {
    /**
     * The flags can come as a boolean, number or string, so read them through `isTrue` or the
     * computed signals below, not by plain truthiness.
     */
    readonly is_completed_workout?: boolean | number | string | null;
    readonly completed_record_date?: string | null;
    /** Set if it was recorded as missed. */
    readonly is_missed_workout?: boolean | number | string | null;
    readonly event_id?: string;
  };

/**
 * Null means that the page doesn't offer the action. The client menu then gets `undefined` in its
 * place.
 */
export type Act<T = PreviewedPlan> = ((plan: T) => unknown) | null;

/**
 * Base class of the previews for older and newer plans. Plans of the library can be edited and assigned; a
 * client's plan (`isClientView`) can be started, recorded and charted. `hideAllActions` makes it read-only.
 * Rendered by `app-preview-frame`.
 */
@Directive()
export abstract class PlanPreview<E extends object> implements OnInit {
  readonly #dates = inject(DateTimePipe);
  readonly #history = inject(WorkoutHistoryService);
  readonly #loader = inject(LoaderService);
  readonly #menus = inject(PlanMenus);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  readonly #questions = recordQuestions();
  readonly #subjectId = subjectClientId();
  protected readonly modals = inject(ModalService);
  protected readonly workouts = inject(WorkoutService);
  readonly isClientApp = inject(StorageService).isClientApp();
  /** All trainers can see the library, but not all can see clients. */
  readonly mayAssign = inject(BusinessService).trainerAllowed(TrainerConstants.CLIENTS_PERMISSION);

  /**
   * Closing without a result, as `closeThen` does, reports no change to the opener.
   */
  readonly handle = injectModal<{ readonly isUpdate?: true; readonly isDelete?: true }>();
  readonly workout = input.required<PreviewedPlan>();
  /** The assigned day, in milliseconds. */
  readonly date = input<number | string | null>(null);
  readonly isClientView = input(false);
  readonly hideAllActions = input(false);
  readonly client = input<ClientModel>();
  readonly duplicateWorkout = input<DuplicatePlan | null>(null);
  readonly openUnassignConfirmation = input<Act>(null);
  readonly openActiveOrArchiveConfirmation = input<Act>(null);
  readonly openWorkoutEmailToClientModal = input<Act>(null);

  /**
   * A flag alone isn't enough: with `isCompleted: true` but no `completed_record_date`, the plan
   * counts as not completed, so its record isn't put in `lists`.
   */
  readonly isCompleted = computed(() => {
    const { is_completed_workout, isCompleted, completed_record_date } = this.workout();
    return Boolean((isTrue(is_completed_workout) || isCompleted) && completed_record_date);
  });
  readonly isMissed = computed(() => isTrue(this.workout().is_missed_workout));
  readonly isActive = computed(() => isTrue(this.workout().is_active));
  readonly isUndated = computed(() => !toDay(this.workout().assigned_date));

  /**
   * The loader is a function because required inputs can't be read yet while the fields are
   * initialised.
   */
  readonly exercises = new Choices('exercises', () => this.#loadExercises());
  /**
   * The record is looked up by day. The plan's own completion day wins; otherwise `date` is used,
   * and `Number` is needed because it may be milliseconds held in a string, such as
   * "1700000000000".
   */
  protected readonly records = new OneRecord('recorded workout', () => {
    const { id, completed_record_date } = this.workout();
    const day = toDay(completed_record_date) || toDay(Number(this.date()));
    const subject = this.#subjectId(this.client());
    return lastValueFrom(this.#history.getClientWorkoutHistoryDetail(id, subject, day));
  });
  readonly record = computed(() => this.records.record() ?? null);
  /** Everything that the preview loads. */
  readonly lists = computed<readonly Part<unknown>[]>(() =>
    this.isCompleted() ? [this.exercises, this.records] : [this.exercises],
  );
  /** A record can't be edited until it has loaded. */
  readonly isLoaded = computed(() => this.lists().every((list) => list.isLoaded()));
  /** The day of the record, or "" if there is none. */
  readonly recordedDay = computed(() => toDay(this.record()?.date_history));
  /**
   * A new object, so that the chart and the editor get the exercises without the `workout` input
   * being changed.
   */
  protected readonly planWithExercises = computed(() => ({
    ...this.workout(),
    exercises: this.exercises.rows(),
  }));

  /** The id for undoing the record. */
  protected abstract readonly recordId: () => string;
  abstract readonly canEdit: () => boolean;
  /**
   * Handed to `map` on its own, so an implementation can't rely on being called as a method.
   * Subclass fields are set after those of this class, so exercises mustn't be loaded during
   * construction.
   */
  protected abstract readonly toExercise: (exercise: ExerciseModel) => E;
  /**
   * The client menu calls this through `#whenLoaded`, so an implementation can count on the
   * exercises being there.
   */
  abstract edit(): Promise<void>;
  /** Opens the recording screen: for the existing record, or for another workout with the exercises `another`. */
  protected abstract openRecording(another: readonly E[] | null): Promise<void>;
  abstract readonly assignToClient: () => Promise<void>;

  /**
   * Both arguments are functions so that `lists` is read late. A subclass may override it, and its
   * fields don't exist yet when this constructor runs.
   */
  constructor() {
    leaveWhenGone(
      () => this.lists(),
      () => this.handle.dismiss(),
    );
  }

  /**
   * The earliest point at which the required inputs can be read. The parts load side by side, and
   * which ones is decided once, here: a plan that isn't completed loads its exercises without a
   * record.
   */
  ngOnInit(): void {
    void this.#loader.during(() => Promise.all(this.lists().map((list) => list.load())));
  }

  /**
   * The empty day tells the question helper that there is no record to repeat. Without an answer
   * nothing opens.
   */
  readonly start = async (): Promise<void> => {
    const answer = await this.#questions.beforeRepeating(this.isCompleted() ? this.recordedDay() : '');
    if (!answer) return;
    // The trainer may have changed the plan since it was recorded.
    const load = () => this.#loadExercises(ANOTHER);
    // Null continues with what the preview has already loaded. For another workout, the exercises
    // are fetched again first, under the loader.
    await this.openRecording(answer.isAnother ? await this.#loader.during(load) : null);
  };

  /**
   * Returns the exercises without storing them, so a reload with `ANOTHER` leaves the rows on
   * screen untouched. `lastValueFrom` rejects if the request ends without a value.
   */
  async #loadExercises(fields?: typeof ANOTHER): Promise<readonly E[]> {
    const { id, assign_id, event_id } = this.workout();
    const exercises = this.workouts.getExercisesByWorkoutId(id, assign_id, event_id, fields);
    return (await lastValueFrom(exercises)).map(this.toExercise);
  }

  /** Assigns the plan to the client for a day. */
  openRecordModal(): Promise<void> {
    const inputs = { client: this.client(), workout: this.workout() };
    return this.closeAfter(this.modals.openModal(AssignWorkoutPlan, inputs));
  }

  onViewGraph(): Promise<void> {
    const inputs = { workout: this.planWithExercises(), client: this.client() };
    return this.closeAfter(this.modals.openModal(WorkoutGraph, inputs));
  }

  /**
   * 'removed' closes the preview with `isDelete`, another truthy result with `isUpdate`. A falsy
   * one leaves it open.
   */
  async openLibraryActions(): Promise<void> {
    const done = await this.#menus.openLibrary(new WorkoutModel(this.workout()), this.duplicateWorkout());
    if (done) await this.handle.dismiss(done === 'removed' ? { isDelete: true } : { isUpdate: true });
  }

  /**
   * Clients get a menu for their own plan, with undo as its one callback. Trainers get the wider
   * menu, where `undefined` stands for an action that isn't available.
   */
  onOpenClientActions(): Promise<void> {
    // The computed status replaces the raw `isCompleted`, so the menu agrees with the preview
    // about a flag that has no completion date.
    const plan = { ...this.workout(), isCompleted: this.isCompleted() };
    // Undoing needs the record's id and day, so it waits for the record, while editing waits for
    // the exercises.
    const undo = () => this.#whenLoaded(this.records, () => this.#undoCompletionWorkout());
    if (this.isClientApp) return this.#menus.openOwn(plan, undo);
    // Gives null if the page passed no action, and otherwise a function that closes the preview
    // before running it. The email action below doesn't use it, so the preview stays open behind
    // that.
    const closeThen = (act: Act) => act && (() => this.closeThen(act, this.workout()));
    const email = this.openWorkoutEmailToClientModal();
    return this.#menus.openAssigned(plan, {
      undo,
      edit: this.canEdit() ? () => this.#whenLoaded(this.exercises, () => this.edit()) : undefined,
      shiftDate: () =>
        this.closeAfter(this.modals.openModal(ShiftWorkoutAssignedDateModal, { workout: this.workout() })),
      email: email ? () => email(this.workout()) : undefined,
      archiveOrRestore: closeThen(this.openActiveOrArchiveConfirmation()) ?? undefined,
      unassign: closeThen(this.openUnassignConfirmation()) ?? undefined,
    });
  }

  /** The user may choose an action before the preview has loaded everything that it needs. */
  async #whenLoaded(list: Part<unknown>, act: () => Promise<void>): Promise<void> {
    // Loading can end without success, so the state is checked again afterwards. If the part still
    // isn't loaded, the action is dropped.
    if (!list.isLoaded()) await this.#loader.during(list.load);
    if (list.isLoaded()) await act();
  }

  async #undoCompletionWorkout(): Promise<void> {
    // Without an id there is nothing to undo, so this stops before the question is asked.
    if (!this.recordId()) return this.#toast.danger('Record ID not found');
    const { name } = this.workout();
    const day = this.#dates.transform(this.recordedDay());
    const undone = await this.#writes.runWrite({
      ask: {
        header: 'Undo completed workout',
        message: markup`Everything recorded for <b>${name}</b> on <b>${day}</b> will be removed, including sets and notes.`,
        yes: 'Remove',
        no: 'Cancel',
      },
      send: () => this.workouts.undoCompletedWorkout(this.workout().assign_id ?? '', this.recordId()),
      ok: 'Workout completion removed',
    });
    // Unless the write succeeded, the preview stays open with its record.
    if (undone) await this.handle.dismiss({ isUpdate: true });
  }

  /**
   * For modals that may be left without a change: a missing result or one without `isUpdate` keeps
   * the preview open.
   */
  protected async closeAfter(change: Promise<{ readonly isUpdate?: true } | undefined>): Promise<void> {
    if ((await change)?.isUpdate) await this.handle.dismiss({ isUpdate: true });
  }

  /**
   * The dismissal is awaited first, so that whatever the action opens doesn't appear on top of a
   * closing preview.
   */
  protected async closeThen<T>(act: Act<T>, plan: T): Promise<void> {
    await this.handle.dismiss();
    await act?.(plan);
  }
}
