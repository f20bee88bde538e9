/*
 * Loads the days on which a client recorded a plan and lets the user open, edit or remove each
 * record. Opening fetches the details first; a newer plan then gets its own modal, while an older
 * one is handed to the function supplied by the parent. The modal calls back into this class to
 * edit or remove. After either succeeds, `changed` is emitted first, and then the list is brought
 * up to date, after a removal in the way the subclass chooses.
 */
import { Directive, type OnInit, inject, input, output } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { subjectClientId } from '@core/people/subject-client-id';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { toDay } from '@core/records/days';
import { WorkoutHistoryService } from '../../workout-history.service';
import { type WorkoutModel, isQzPlan } from '../../workout.model';
import { QzWorkoutRecord, type RecordedPlan } from '../qz-workout-record/qz-workout-record.component';

/** An older or newer plan with its exercises. */
export type ListedPlan = RecordedPlan & Pick<WorkoutModel, 'is_qz_workout'>;

export interface RecordRow {
  readonly date: string;
  readonly workout_name?: string;
  readonly client_id?: string;
}

/** Base class of the lists of a client's records, with the actions for each. */
@Directive()
export abstract class RecordedHistory implements OnInit {
  protected readonly history = inject(WorkoutHistoryService);
  readonly #dates = inject(DateTimePipe);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  readonly #subjectId = subjectClientId();

  readonly workout = input.required<ListedPlan>();
  readonly client = input<ClientModel>();
  /** Opens a record of an older plan. */
  readonly openWorkoutPreview = input<((plan: object) => unknown) | null>(null);
  /** Emits when the records have changed and the graph must reload. */
  readonly refreshGraph = output<void>();
  /** Emits after a record was edited or deleted. */
  readonly changed = output<void>();

  /**
   * The rows have no id of their own, so the date identifies them.
   */
  readonly list = new PagedList<RecordRow>({ load: () => this.#load(), idOf: ({ date }) => date });
  /** Shown in a toast after deleting a record. */
  protected readonly removedText: string = '';

  ngOnInit(): void {
    void this.list.enter();
  }

  protected dayOf({ date }: RecordRow): string {
    return this.#dates.transform(date);
  }

  /**
   * Brings the list up to date after a deletion, for example by dropping the row or by reloading.
   * It may return a promise, which is awaited.
   */
  protected abstract afterRemoval(record: RecordRow): unknown;

  /**
   * The graph is told to reload only once the list has done so; if that throws, the event isn't
   * emitted.
   */
  protected async reload(): Promise<void> {
    await this.list.reload();
    this.refreshGraph.emit();
  }

  protected async open(record: RecordRow): Promise<void> {
    const detail = await this.#loadDetail(record);
    // The modal below only handles newer plans. Without a function from the parent, opening a
    // record of an older plan does nothing more.
    if (!isQzPlan(this.workout())) {
      this.openWorkoutPreview()?.(detail.toWorkout());
      return;
    }
    await this.#modal.openModal(QzWorkoutRecord, {
      workout: this.workout(),
      data: { ...record, ...detail },
      isPreview: true,
      // The modal closes itself before calling either function, so the editor or the question
      // doesn't open on top of it.
      onEditHistory: () => this.#edit(record),
      deleteHistory: () => this.#remove(record),
    });
  }

  async #edit(record: RecordRow): Promise<void> {
    // The details are fetched again, so editing starts from what the service holds now and not
    // from what the preview was opened with.
    const data = { ...record, ...(await this.#loadDetail(record)) };
    // Without `isPreview` the same component is an editor. No result means that nothing was saved,
    // so nothing is reloaded.
    if (!(await this.#modal.openModal(QzWorkoutRecord, { workout: this.workout(), data }))) return;
    this.changed.emit();
    await this.reload();
  }

  async #remove(record: RecordRow): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: { message: 'Are you sure you want to remove the workout record?' },
      send: () =>
        this.history.deleteClientWorkoutHistoryDetail(this.workout().id, this.#subject, toDay(record.date)),
      ok: this.removedText,
    });
    if (!removed) return;
    // Emitted before the list is updated, so that the change is reported even if a reload fails.
    this.changed.emit();
    await this.afterRemoval(record);
  }

  get #subject(): string {
    return this.#subjectId(this.client());
  }

  /**
   * The service finds a record by plan, client and day, so the row's date is reduced to its day.
   */
  #loadDetail({ date }: RecordRow) {
    const detail = this.history.getClientWorkoutHistoryDetail(this.workout().id, this.#subject, toDay(date));
    return this.#loader.duringVisit(() => lastValueFrom(detail));
  }

  async #load(): Promise<readonly RecordRow[]> {
    const { data, workout_name, client_id } = await lastValueFrom(
      this.history.getClientWorkoutHistory(this.workout().id, this.#subject),
    );
    // The name and client come once per reply but are copied to each row, because the record modal
    // shows the name in its menu title and sends the client's id when saving.
    return data.map(({ date }) => ({ date, workout_name, client_id }));
  }
}
