/*
 * Leads the user through a workout one group at a time and saves the sets, marks, notes and date
 * after the last one. The view reads `record`, which is the state derived from the inputs until
 * something is entered, and the entered state from then on. Changes replace `#entered`, and an
 * effect keeps or drops the draft accordingly. On opening, a draft is offered before the library
 * details load, because it can bring its own exercises. `mark` moves to the next group or, on the
 * last, saves and closes the modal.
 */
import {
  Component,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  calendarOutline,
  checkmarkOutline,
  chevronDown,
  chevronForwardOutline,
  chevronUp,
  closeOutline,
  refreshOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { subjectClientId } from '@core/people/subject-client-id';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { toDay } from '@core/records/days';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { type AssignedPlan, defaultRecordDay } from '../../assigned-plan';
import type { CompletedExercise } from '../../assigned-workouts';
import { ExerciseMediaComponent } from '../../library/exercise-media.component';
import { ExerciseModel } from '../../library/exercise.model';
import { groupItems, letterOf } from '../../qz-plan';
import { SetTableComponent } from '../../sets/set-table.component';
import type { SetTable } from '../../sets/sets';
import { WorkoutHistoryService } from '../../workout-history.service';
import { WorkoutService } from '../../workout.service';
import { ExercisePreview } from '../exercise-preview';
import {
  type GroupNote,
  type RecordedItem,
  type StoredSet,
  inOrder,
  notesOf,
  recordedTables,
} from '../record-format';
import { QzWorkoutClientRecordDate } from './qz-workout-client-record-date.component';
import { NOT_SAVED, NO_PREVIOUS } from '../unsaved-workout';
import { WorkoutDraft } from '../workout-draft';
import {
  type Mark,
  type StepRecord,
  startRecord,
  toSavedRecord,
  withAllMarks,
  withMark,
  withNote,
  withPrevious,
  withTable,
} from './step-record';
import { workoutSender } from './workout-sender';

addIcons({
  calendarOutline,
  checkmarkOutline,
  chevronDown,
  chevronForwardOutline,
  chevronUp,
  closeOutline,
  refreshOutline,
});

/** An assigned plan, with the notes and date of its record, if any. */
export interface StartedPlan extends AssignedPlan {
  readonly date_history?: string | null;
  readonly record_notes?: string;
  readonly record_exercises_notes?: readonly GroupNote[];
  readonly record_key?: string | null;
}

/**
 * What a draft holds. The record's tables belong to exercises by index, so they are only
 * meaningful together with the items they were entered for.
 */
interface Entered {
  readonly record: StepRecord;
  /** The plan that was open. The trainer may have changed it since. */
  readonly items: readonly RecordedItem[];
}

/** How long the mark is shown before the next exercise appears, in ms. */
const MARK_DURATION = 500;

/**
 * Records a workout during training, one group of exercises at a time. Unsaved input is kept on the phone.
 */
@Component({
  selector: 'app-qz-client-workout-step-record',
  imports: [
    DateTimePipe,
    ExerciseMediaComponent,
    IonIcon,
    ModalFrameComponent,
    PlainDirective,
    SetTableComponent,
  ],
  templateUrl: './qz-client-workout-step-record.component.html',
  styleUrl: './qz-client-workout-step-record.component.css',
})
export class QzClientWorkoutStepRecord implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #toast = inject(ToastService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #history = inject(WorkoutHistoryService);
  readonly #injector = inject(Injector);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #preview = inject(ExercisePreview);
  readonly #workouts = inject(WorkoutService);
  readonly #guard = new Guard();
  readonly #draft = new WorkoutDraft<Entered>('workout', ({ record }) => record.date);
  readonly #send = workoutSender();
  readonly #subjectId = subjectClientId();

  readonly handle = injectModal<{ readonly saved: true }>();
  readonly workout = input.required<StartedPlan>();
  readonly exercises = input<readonly RecordedItem[]>([]);
  readonly client = input<ClientModel | undefined>();
  /** The record to edit. */
  readonly recordId = input('');
  /** Repeats a workout, and keeps its existing record. */
  readonly isAnother = input(false);
  /**
   * If false, `date_history` is ignored: the record has no day of its own, and sets from any day
   * count as earlier ones.
   */
  readonly isCompleted = input(false);
  readonly completeExData = input<readonly CompletedExercise[]>([]);

  protected readonly frame = viewChild(ModalFrameComponent);
  /**
   * Writable, as a resumed draft replaces the exercises. The order matters: tables, earlier sets
   * and `setTable` all use an exercise's index in this list.
   */
  readonly #items = linkedSignal(() => inOrder(this.exercises()));
  protected readonly groups = computed(() => groupItems(this.#items()));
  /**
   * The state before any input. It is also what the effect compares with to see whether anything
   * has changed. A repeated workout passes null instead of its assigned date, so that the old date
   * isn't taken over.
   */
  readonly #opened = computed(() => {
    const { record_notes, record_exercises_notes, assigned_date } = this.workout();
    const isCompleted = this.isCompleted();
    return startRecord({
      items: this.#items(),
      date: this.#recordedDay() || defaultRecordDay(this.isAnother() ? null : assigned_date),
      summary: record_notes,
      notes: record_exercises_notes,
      isCompleted,
      completed: this.completeExData(),
    });
  });
  readonly #recordedDay = computed(() => (this.isCompleted() ? toDay(this.workout().date_history) : ''));
  /**
   * Null until the user changes something, moves to another group or resumes a draft. After that,
   * new input values no longer reach `record`.
   */
  readonly #entered = signal<StepRecord | null>(null);
  protected readonly record = computed(() => this.#entered() ?? this.#opened());
  protected readonly hasFailed = signal(false);
  protected readonly notSaved = NOT_SAVED;

  /** Details from the library. They load in the background. */
  readonly #details = signal<readonly ExerciseModel[]>([]);
  /** The sets of the last workout. */
  readonly #last = signal<readonly StoredSet[]>([]);
  /**
   * Has one entry for each exercise, in the order of `#items`. They are all null until the last
   * workout has loaded.
   */
  readonly #earlier = computed(() => recordedTables(this.#items(), this.#last()));
  /**
   * Holds exercise ids from the plan rather than positions, so an exercise is still folded when
   * the user returns to its group.
   */
  readonly #folded = signal<ReadonlySet<string>>(new Set());
  protected readonly group = computed(() => {
    const { step, tables } = this.record();
    const items = this.groups().at(step) ?? [];
    return items.map((item, position) => {
      // Looks for the same object, not an equal one, so the groups must contain the very items of
      // `#items`. A copy would give -1 and no table.
      const index = this.#items().indexOf(item);
      // Undefined until the details have arrived. The plan's fields are spread after these, so
      // they win where both have a value.
      const found = this.#details().find(({ id }) => String(id) === String(item.exercise_id));
      const key = String(item.qz_exercise_record_id);
      const hasBody = Boolean(found?.qz_video_url || found?.description);
      return {
        item,
        index,
        key,
        letter: items.length > 1 ? letterOf(position) : '',
        table: tables[index],
        earlier: this.#earlier()[index],
        exercise: new ExerciseModel({ ...found, ...item }),
        hasBody,
        hasArrow: hasBody && item.mode !== 'circuit',
        isFolded: this.#folded().has(key),
      };
    });
  });
  protected readonly title = computed(() =>
    this.groups().length
      ? `Exercise ${this.record().step + 1} of ${this.groups().length}`
      : this.workout().name,
  );

  constructor() {
    effect(() => {
      const record = this.#entered();
      // The result isn't used. Reading it here, outside `untracked`, makes the effect run again
      // when the options change, so that the draft is stored with the new ones.
      this.#draft.options();
      if (!record) return;
      // Only the entered record and the options should trigger the effect, not what is read while
      // storing. The step is set to 0 for the comparison, as moving to the third group without
      // typing is no change.
      untracked(() => {
        // Don't store a draft if the user has only looked at the exercises, or has undone all changes.
        if (JSON.stringify({ ...record, step: 0 }) === JSON.stringify(this.#opened())) this.#draft.undo();
        else this.#draft.keep({ record, items: this.#items() });
      });
    });
  }

  async ngOnInit(): Promise<void> {
    // Starts loading before the draft question, so that both run at the same time. A failure only
    // means that no earlier sets are shown.
    const last = this.#loadLast().catch(() => []);
    await this.#offerDraft();
    // Must come after the draft, which may have replaced the exercises whose ids are looked up.
    void this.#loadDetails();
    this.#last.set(await last);
  }

  protected readonly back = async (): Promise<void> => {
    if (this.record().step > 0) return this.goToStep(-1);
    await this.handle.dismiss();
    this.#draft.warnUnsaved();
  };

  /**
   * Doesn't check the range: `back` calls it only above step 0, and `mark` only before the last
   * group.
   */
  protected goToStep(direction: 1 | -1): void {
    this.#entered.set({ ...this.record(), step: this.record().step + direction });
    this.frame()?.scrollToTop();
    // The new title exists only after rendering. The injector is passed because this runs outside
    // an injection context, where `afterNextRender` would throw.
    afterNextRender(() => this.#focusTitle(), { injector: this.#injector });
  }

  /** Focuses the title, so that screen readers announce the new exercise and continue from the top. */
  #focusTitle(): void {
    const title = this.#element.querySelector('h1');
    if (!title) return;
    // A heading can't take focus by itself. With -1 it can be focused from code, but stays out of
    // the tab order.
    title.tabIndex = -1;
    title.focus({ preventScroll: true });
  }

  protected fold(key: string): void {
    // Creates a new set, as a signal wouldn't notice a change inside the same one.
    this.#folded.update(
      (folded) => new Set(folded.has(key) ? [...folded].filter((other) => other !== key) : [...folded, key]),
    );
  }

  /**
   * The index counts through the whole plan, not the group: after a superset of two, the next
   * exercise has index 2.
   */
  protected setTable(index: number, table: SetTable): void {
    this.#entered.set(withTable(this.record(), index, table));
  }

  protected setNote(note: string): void {
    this.#entered.set(withNote(this.record(), note));
  }

  protected setSummary(summary: string): void {
    this.#change({ summary });
  }

  #change(change: Partial<StepRecord>): void {
    this.#entered.set({ ...this.record(), ...change });
  }

  protected mark(mark: Mark): Promise<void> {
    return this.#guard.run(async () => {
      this.#entered.set(withMark(this.record(), this.#items(), mark));
      await this.#loader.during(() => new Promise((done) => setTimeout(done, MARK_DURATION)));
      // With three groups, steps 0 and 1 move on, and step 2 saves. A plan without groups saves at
      // once.
      if (this.record().step < this.groups().length - 1) this.goToStep(1);
      else await this.#save();
    }) as Promise<void>;
  }

  async #save(): Promise<void> {
    // Read before the first wait, so that everything sent belongs to the same state, however long
    // saving takes.
    const [plan, items, client] = [this.workout(), this.#items(), this.client()];
    const record = withAllMarks(this.record(), items);
    const isSaved = await this.#draft.save({
      day: record.date,
      recordedDay: this.#recordedDay(),
      // The record id comes from the saver, as it may differ from the one this component was
      // opened with. `fields` are spread last and so override the request's own.
      send: (recordId, fields) => {
        const request = toSavedRecord(record, items, plan, client?.id, recordId);
        return this.#send({ ...request, ...fields }, plan.assign_id ?? '', record.completed);
      },
    });
    // After a failure the modal stays open with everything entered.
    this.hasFailed.set(!isSaved);
    if (isSaved) await this.handle.dismiss({ saved: true });
  }

  protected async chooseDate(): Promise<void> {
    const chosen = await this.#modal.openModal(QzWorkoutClientRecordDate, { recordDate: this.record().date });
    if (chosen) this.#change({ date: chosen.date });
  }

  protected async usePrevious(): Promise<void> {
    const message = 'Apply previously recorded exercise workout info?';
    if ((await this.#alert.ask({ message })) !== 'yes') return;
    const { id } = this.workout();
    const [sets, notes] = await this.#loader.during(async () => {
      const last = await this.#loadLast();
      // Exercises may have been recorded last on different days.
      const shown = new Set(this.group().map(({ key }) => key));
      // The date only selects the notes, as `last` already has the sets. It is taken from the
      // first row of an exercise in the open group, or else from the first row of all.
      const date =
        last.find(({ qzexercise_id }) => shown.has(String(qzexercise_id)))?.date ?? last.at(0)?.date;
      // Without a date there is no record to read notes from, so only the sets are applied.
      if (!date) return [last, null] as const;
      const subject = this.#subjectId(this.client());
      const detail = this.#history.getClientWorkoutHistoryDetail(id, subject, toDay(date));
      return [last, notesOf(await lastValueFrom(detail)).groups] as const;
    });
    if (sets.length) this.#entered.set(withPrevious(this.record(), this.#items(), sets, notes));
    else this.#toast.info(NO_PREVIOUS);
  }

  /** When editing a record, only sets from before it count as the last ones. */
  async #loadLast(): Promise<readonly StoredSet[]> {
    const day = this.#recordedDay();
    const previous = this.#workouts.getClientPreviousRecords(
      this.#subjectId(this.client()),
      this.workout().id,
      day,
    );
    const { qz_record } = (await lastValueFrom(previous)) as { readonly qz_record?: readonly StoredSet[] };
    // The comparison is strict, so that the sets of the record being edited don't appear as its
    // own earlier ones.
    return Object.values(qz_record ?? []).filter(({ date }) => !day || toDay(date) < day);
  }

  async #loadDetails(): Promise<void> {
    // An exercise that occurs twice is looked up once, and items without an exercise id are left
    // out.
    const ids = new Set(this.#items().flatMap(({ exercise_id }) => exercise_id ?? []));
    const find = async (id: string) => {
      const exercise = await this.#preview.find(id);
      if (exercise) this.#details.update((details) => [...details, exercise]);
    };
    // One failed lookup neither stops the others nor rejects, which matters because `ngOnInit`
    // doesn't wait for this.
    await Promise.allSettled([...ids].map(find));
  }

  async #offerDraft(): Promise<void> {
    const entered = await this.#draft.resume({
      plan: this.workout(),
      subjectId: this.#subjectId(this.client()),
      recordId: this.recordId(),
      isAnother: this.isAnother(),
    });
    if (!entered) return;
    // Both are set without a wait in between, as the record's tables would otherwise be shown for
    // the wrong exercises.
    this.#items.set(entered.items);
    this.#entered.set(entered.record);
  }
}
