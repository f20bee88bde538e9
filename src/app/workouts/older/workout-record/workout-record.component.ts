/*
 * Turns a plan into an editable form and sends it as a record, with the first change as the
 * turning point between derived and entered data. Until then, `#opened` computes date and form
 * from the plan and, when editing, from the loaded record. Afterwards `#entered` holds a complete
 * copy that takes precedence. New input goes through `change`, also from `write` and
 * `usePrevious`, and an effect hands the result to the draft. On opening, a record to edit must be
 * loaded before the draft is resumed, because its key is part of what the draft is looked up with.
 */
import {
  Component,
  type OnInit,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { OneRecord } from '@core/data/one-record';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { playCircleOutline, refreshOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { subjectClientId } from '@core/people/subject-client-id';
import { trainingDay, toDay } from '@core/records/days';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { type AssignedPlan, defaultRecordDay, recordDayError } from '../../assigned-plan';
import { ExerciseMediaComponent } from '../../library/exercise-media.component';
import { NO_PREVIOUS } from '../../recording/unsaved-workout';
import { WorkoutDraft } from '../../recording/workout-draft';
import { SetTableComponent } from '../../sets/set-table.component';
import { WorkoutHistoryService } from '../../workout-history.service';
import { WorkoutService } from '../../workout.service';
import { ExerciseView } from '../exercise-view';
import { PlanEntry, keyedEntries } from '../plan-entry';
import {
  type DoneExercise,
  type StoredValues,
  type WorkoutForm,
  storedValues,
  toRecord,
  toWorkoutForm,
  withStored,
} from './record-form';

addIcons({ playCircleOutline, refreshOutline });

interface Entered {
  readonly date: string;
  readonly form: WorkoutForm;
}

interface Draft extends Entered {
  /** The plan that was open. The trainer may have changed it since. Missing in drafts of earlier versions. */
  readonly exercises?: readonly PlanEntry[];
}

/**
 * Records an older plan: the values of each set, and which are done. `isEdit` is the date of the record to
 * edit, if any. Unsaved input is kept on the phone.
 */
@Component({
  selector: 'app-workout-record',
  imports: [
    EmptyStateComponent,
    ExerciseMediaComponent,
    FORM,
    IonIcon,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
    SetTableComponent,
  ],
  templateUrl: './workout-record.component.html',
  styleUrls: ['../entry.css', './workout-record.component.css'],
})
export class WorkoutRecord implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #toast = inject(ToastService);
  readonly #history = inject(WorkoutHistoryService);
  readonly #loader = inject(LoaderService);
  readonly #subjectId = subjectClientId();
  readonly #workouts = inject(WorkoutService);
  readonly #draft = new WorkoutDraft<Draft>('older workout', ({ date }) => date);
  protected readonly view = inject(ExerciseView);
  protected readonly toDay = toDay;
  protected readonly today = trainingDay();

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly workout = input.required<
    AssignedPlan & { readonly date_history?: string | null; readonly exercises?: readonly PlanEntry[] }
  >();
  readonly clientId = input<string>();
  readonly isEdit = input<string | null>(null);
  /** Repeats a workout, and keeps its existing record. */
  readonly isAnother = input(false);

  /**
   * Follows the plan in the input, but can be overwritten with the plan from a draft. The keys,
   * `parts` and the planned form are derived from it, so they change together.
   */
  readonly #exercises = linkedSignal(() => this.workout().exercises ?? []);
  readonly #planned = computed(() => keyedEntries(this.#exercises()));
  protected readonly parts = computed(() => {
    // Compares objects rather than ids, since the same id can occur both at the top level and in a
    // superset.
    const tops = new Set(this.#exercises());
    return [...this.#planned()].map(([key, exercise]) => ({
      key,
      exercise,
      isSub: !tops.has(exercise),
      note: exercise.note,
    }));
  });

  /**
   * Loaded by `ngOnInit` when editing. For a new record nothing is loaded there, and `#opened`
   * falls back to the plan.
   */
  protected readonly stored = new OneRecord('recorded workout', () =>
    lastValueFrom(
      this.#history.getClientWorkoutHistoryDetail(this.workout().id, this.#client, toDay(this.isEdit())),
    ),
  );
  protected readonly isReady = computed(() => !this.isEdit() || this.stored.isLoaded());

  /**
   * The date comes from the first source that has one: the loaded record, the `date_history` of
   * the workout, then the default day. The assigned day is left out of that default when a workout
   * is repeated. Recorded values are laid over the planned form, so the plan decides which
   * exercises, sets and columns exist.
   */
  readonly #opened = computed<Entered>(() => {
    const record = this.stored.record();
    const { date_history, assigned_date } = this.workout();
    const planned = toWorkoutForm(this.#planned());
    return {
      date:
        toDay(record?.date_history || date_history) ||
        defaultRecordDay(this.isAnother() ? null : assigned_date),
      form: record ? withStored(planned, storedValues(record)) : planned,
    };
  });
  /**
   * Null until there is input or a resumed draft. While it is null nothing is kept, so merely
   * opening a workout creates no draft.
   */
  readonly #entered = signal<Entered | null>(null);
  readonly #record = computed(() => this.#entered() ?? this.#opened());
  protected readonly form = computed(() => this.#record().form);
  protected readonly date = computed(() => this.#record().date);
  /**
   * The opening date is passed along with the chosen one, so the check can take into account where
   * the date started.
   */
  protected readonly errors = new FieldErrors(() => ({
    date: recordDayError(this.date(), this.#opened().date),
  }));

  constructor() {
    leaveWhenGone(
      () => [this.stored],
      () => this.handle.dismiss(),
    );
    // Calling `options` outside `untracked` lets signals read there trigger another keep, besides
    // changes of the input. The exercises are read inside `untracked`, so replacing them doesn't
    // cause a keep by itself.
    effect(() => {
      const entered = this.#entered();
      this.#draft.options();
      if (entered) untracked(() => this.#draft.keep({ ...entered, exercises: this.#exercises() }));
    });
  }

  async ngOnInit(): Promise<void> {
    if (this.isEdit()) await this.#loader.during(this.stored.load);
    // Without the loaded record there is no `record_key`, and a draft can't be matched to it.
    if (!this.isReady()) return;
    const entered = await this.#draft.resume({
      plan: { ...this.workout(), record_key: this.stored.record()?.record_key },
      subjectId: this.#client,
      // The date is enough, as a plan has one record per day.
      recordId: this.isEdit() ?? '',
      isAnother: this.isAnother(),
    });
    if (!entered) return;
    const { exercises, ...record } = entered;
    // Form keys contain positions, such as `12-1`, so the kept form fits only the plan it was made
    // from. Restoring that plan keeps `parts` and the form in step if the order of exercises has
    // changed since.
    if (exercises) this.#exercises.set(exercises.map((exercise) => new PlanEntry(exercise)));
    this.#entered.set(record);
  }

  protected readonly leave = async (): Promise<void> => {
    await this.handle.dismiss();
    this.#draft.warnUnsaved();
  };

  /**
   * Starts from the current record, so the first change of a date also copies the opened form, and
   * the reverse.
   */
  protected change(change: Partial<Entered>): void {
    this.#entered.set({ ...this.#record(), ...change });
  }

  /**
   * Copies the form and the one exercise instead of altering them, as signals compare by reference
   * and would not notice a change in place.
   */
  protected write(key: string, change: Partial<DoneExercise>): void {
    const form = this.form();
    this.change({ form: { ...form, [key]: { ...form[key], ...change } } });
  }

  protected async usePrevious(): Promise<void> {
    const answer = await this.#alert.ask({
      message: 'Are you sure you want to use the previous workout record?',
    });
    if (answer !== 'yes') return;
    const previous = await this.#loader.during(() =>
      lastValueFrom(
        this.#workouts.getClientPreviousRecords(this.#client, this.workout().id, toDay(this.isEdit())),
      ),
    );
    const { result, result_with_time, sets_schedule } = previous;
    // Timed values arrive separately and are merged over the others. The combined object has the
    // shape that `withStored` expects, with form field names as keys.
    const cells = { ...(result as object), ...(result_with_time as object) };
    const schedule = { ...(sets_schedule as StoredValues['schedule']) };
    if (!Object.keys(cells).length) {
      this.#toast.info(NO_PREVIOUS);
      return;
    }
    // Fills a complete second form first, then picks per exercise. One with done sets [true,
    // false] keeps both rows as entered, while one with [false, false] takes over the previous
    // values and finished sets. There, values the previous record lacks become empty, except for
    // times.
    const last = withStored(this.form(), { cells, schedule });
    const isStarted = ({ done }: DoneExercise) => done.some(Boolean);
    const form = Object.entries(this.form()).map(([key, entry]) => [
      key,
      isStarted(entry) ? entry : last[key],
    ]);
    this.change({ form: Object.fromEntries(form) as WorkoutForm });
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // The draft supplies the record id and may add fields to the request. These are spread last,
    // so they win over the fields of `#toSave`. The modal closes with `isUpdate` only if saving
    // succeeded; otherwise it stays open with the input.
    const isSaved = await this.#draft.save({
      day: this.date(),
      recordedDay: this.isEdit() ? this.#opened().date : '',
      send: (recordId, fields) => this.#workouts.saveRecordWorkout({ ...this.#toSave(recordId), ...fields }),
    });
    if (isSaved) await this.handle.dismiss({ isUpdate: true });
  };

  /**
   * The name of the date field depends on the record id: `date-client-edit-workout` with one,
   * `date-client-record-workout` with an empty one. The id itself is not included here.
   */
  #toSave(recordId: string): object {
    const { id, assign_id, date_history } = this.workout();
    return {
      workout_id: id,
      workout_assign_id: assign_id,
      client_id: this.#client,
      [`date-client-${recordId ? 'edit' : 'record'}-workout`]: this.date(),
      ...toRecord(this.form()),
      ...(date_history && { date_history }),
    };
  }

  get #client(): string {
    const id = this.clientId();
    return this.#subjectId(id ? { id } : null);
  }
}
