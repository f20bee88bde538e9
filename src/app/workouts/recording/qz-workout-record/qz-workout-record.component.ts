/*
 * Shows a recorded workout on one page and, unless it is a preview, lets the user edit and save
 * it. The exercises, the stored sets and the plan are combined into the opening values of a form,
 * which then holds the edits until saving. For display, the flat list of tables is cut into
 * groups; for saving, it is converted as a whole together with the exercises. Exercises and tables
 * are matched by position throughout, so both must keep the same order. The preview's menu leaves
 * editing and removing to functions from the opener.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { trainingDay, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { recordDayError } from '../../assigned-plan';
import { type QzPlanItem, groupItems } from '../../qz-plan';
import type { SetTable } from '../../sets/sets';
import type { WorkoutHistoryRecordModel } from '../../workout-history.model';
import type { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { PlanBlockComponent, typedNote } from '../plan-block/plan-block.component';
import {
  type RecordTables,
  inOrder,
  notesOf,
  plannedTables,
  recordedTables,
  storedSetsOf,
  toQzRecord,
} from '../record-format';
import { RecordSaver } from '../record-saver';

addIcons({ createOutline, ellipsisVertical, trashOutline });

/** A newer plan with its exercises. */
export type RecordedPlan = Pick<WorkoutModel, 'id' | 'name' | 'qz_start_notes' | 'qz_end_notes'> & {
  readonly assign_id?: string;
  readonly exercises?: readonly QzPlanItem[];
};

/** A record with the name and date shown in the list. */
export type ListedRecord = Partial<WorkoutHistoryRecordModel> & {
  readonly date?: string;
  readonly workout_name?: string;
  /** The exercises at the time of the record. The plan may have changed since. */
  readonly exercises?: readonly QzPlanItem[];
};

interface RecordForm {
  /**
   * Can be a text or a `Date`, so it goes through `toDay` before it is checked or sent.
   */
  readonly date: string | Date | null | undefined;
  readonly summary: string;
  /**
   * One entry per exercise of the whole plan, not per group.
   */
  readonly tables: RecordTables;
}

/** A recorded workout on one page, to view or edit. */
@Component({
  selector: 'app-qz-workout-record',
  imports: [FORM, IonIcon, ModalFrameComponent, PlanBlockComponent, SafePipe, SaveFooterComponent],
  templateUrl: './qz-workout-record.component.html',
  styles: `
    .said {
      margin: 12px var(--side);
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
})
export class QzWorkoutRecord {
  readonly #dates = inject(DateTimePipe);
  readonly #menu = inject(ActionMenuService);
  /**
   * Created with `new`, so each opened record has its own saver.
   */
  readonly #saver = new RecordSaver();
  readonly #workouts = inject(WorkoutService);
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly workout = input.required<RecordedPlan>();
  readonly data = input<ListedRecord>({});
  readonly isPreview = input(false);
  /**
   * If this or `deleteHistory` is null, the menu action just closes the record.
   */
  readonly onEditHistory = input<(() => unknown) | null>(null);
  readonly deleteHistory = input<(() => unknown) | null>(null);

  /**
   * Exercises stored with the record take precedence over those of the plan, which may have
   * changed. Everything that works by position must use this ordered list and not the raw one.
   */
  readonly #items = computed(() => inOrder(this.data().exercises ?? this.workout().exercises ?? []));
  readonly #stored = computed(() => storedSetsOf({ data: this.data().data }));
  /**
   * The id comes from the first stored set if it has one, otherwise from the record itself. It is
   * undefined if neither has an id.
   */
  readonly #recordId = computed(() => this.#stored().at(0)?.record_id ?? this.data().id);
  /**
   * The values the form starts from. If the first exercise of two was recorded and the second
   * skipped, the first gets its recorded table and the second its planned table with the rows
   * removed. An exercise without a planned table stays without one. A record without a date opens
   * with the current training day.
   */
  readonly #opened = computed(() => {
    const { date_history, record_notes } = this.data();
    const recorded = recordedTables(this.#items(), this.#stored());
    return {
      date: toDay(date_history) || trainingDay(),
      summary: notesOf({ record_notes }).summary,
      // Skipped exercises have no sets, even if the plan has some.
      tables: plannedTables(this.#items()).map(
        (planned, index) => planned && (recorded[index] ?? { ...planned, rows: [] }),
      ),
    };
  });
  protected readonly today = trainingDay();
  protected readonly edited = new EditedForm<RecordForm>('workout record', {
    opened: () => this.#opened(),
    recordId: () => String(this.#recordId() ?? ''),
    isReady: () => !this.isPreview(),
    save: () => this.save(),
  });
  protected readonly form = fields(this.edited.form);
  protected readonly errors = new FieldErrors(() => ({
    date: recordDayError(toDay(this.form.date()), this.#opened().date),
  }));
  readonly #tables = this.form.tables;

  protected readonly groups = computed(() => {
    // Counts the exercises in the groups so far, to find where each group's tables begin. Groups
    // of 1, 2 and 1 exercises start at 0, 1 and 3. This holds only if the ordered exercises
    // already follow the order of the groups, with those of a group side by side.
    let index = 0;
    return groupItems(this.#items()).map((items) => {
      const first = index;
      index += items.length;
      return { first, items, tables: this.#tables().slice(first, index) };
    });
  });
  protected readonly startNotes = computed(() => typedNote(this.workout().qz_start_notes));
  protected readonly endNotes = computed(() => typedNote(this.workout().qz_end_notes));

  protected setTable(index: number, table: SetTable): void {
    // The index counts over the whole plan, so a position within a group must first be added to
    // that group's `first`. `with` copies the list, which lets the signal notice the change, and
    // throws if the index is out of range.
    this.#tables.update((tables) => tables.with(index, table));
  }

  protected openActionsMenu(): Promise<void> {
    const { workout_name, date } = this.data();
    return this.#menu.open(`${workout_name} - ${this.#dates.transform(date)}`, [
      { text: 'Edit', icon: 'create-outline', act: () => this.#closeThen(this.onEditHistory()) },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        act: () => this.#closeThen(this.deleteHistory()),
      },
    ]);
  }

  async #closeThen(act: (() => unknown) | null): Promise<void> {
    // Waits until this modal has closed, as the action may open another modal or a question.
    await this.handle.dismiss();
    await act?.();
  }

  protected readonly save = async (): Promise<void> => {
    // An invalid date ends the save before anything is sent.
    if (!this.errors.check()) return;
    const { id, assign_id } = this.workout();
    const { client_id, id: assigned_id, date_history, record_key } = this.data();
    const record_id = this.#recordId();
    const day = toDay(this.form.date());
    // Spreading a false or empty value adds nothing, so notes are sent only from the client app
    // and an id only for an existing record. Elsewhere these fields are left out instead of being
    // sent empty.
    const record = {
      workout_id: id,
      workout_assign_id: assign_id,
      record_date: day,
      ...(this.isClientApp && { record_notes: this.form.summary() }),
      ...(record_id && { record_id }),
      qzworkout_record: toQzRecord(this.#items(), this.#tables()),
      client_id,
      assigned_id,
    };
    // Must come before `save`. A record without an id or key is announced with empty texts.
    this.#saver.start(record_id ?? '', record_key ?? '');
    // `recordedDay` is the stored day without the form's fallback to the current one, so a record
    // without a date isn't presented as already recorded today.
    const saved = await this.#saver.save({
      day,
      recordedDay: toDay(date_history),
      // The saver's fields are spread last, so they replace fields of the same name in the record.
      send: (_, fields) => this.#workouts.saveRecordWorkout({ ...record, ...fields }),
    });
    // If nothing was saved, the page stays open with the edits still in the form.
    if (!saved) return;
    this.edited.end();
    // The result tells the opener that the record has changed; the history list then reloads.
    await this.handle.dismiss({ isUpdate: true });
  };
}
