/*
 * Adapts the shared preview to plans whose exercises come in groups. For a completed plan it loads
 * completion marks besides the exercises and the record, merges the three into one list of items,
 * and derives the groups, tables and notes from that. The same merged items are passed on when an
 * existing record is opened, so the recording screen starts from what the preview shows.
 */
import { Component, computed, input } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { SafePipe } from '@core/pipes/safe.pipe';
import type { CompletedExercise } from '../assigned-workouts';
import { WorkoutAssignClientModal } from '../assigning/workout-assign-client/workout-assign-client.component';
import type { ExerciseModel } from '../library/exercise.model';
import { type QzPlanItem, groupItems } from '../qz-plan';
import { PlanBlockComponent, typedNote } from '../recording/plan-block/plan-block.component';
import { groupNotes, notesOf, plannedTables, storedSetsOf } from '../recording/record-format';
import { QzClientWorkoutStepRecord } from '../recording/step-record/qz-client-workout-step-record.component';
import { type Act, PlanPreview, type PreviewedPlan } from './plan-preview';
import { PreviewFrameComponent } from './preview-frame.component';
import { withRecord } from './recorded-plan';

type Item = ExerciseModel & QzPlanItem;

/** Shows a newer plan: its groups with the planned or recorded sets. */
@Component({
  selector: 'app-qz-workout-plan-preview-modal',
  imports: [PlanBlockComponent, PreviewFrameComponent, SafePipe],
  templateUrl: './qz-workout-plan-preview.component.html',
  styles: `
    h2 {
      margin: 8px var(--side) 0;
      font: 700 16px/21px var(--ion-font-family);
    }

    .said {
      margin: 4px var(--side) 12px;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
})
export class QzWorkoutPlanPreviewModal extends PlanPreview<Item> {
  /**
   * The action gets the plan together with its loaded exercises, not just the plan.
   */
  readonly openEdit = input<Act<PreviewedPlan & { readonly exercises: readonly Item[] }>>(null);

  /**
   * A cast for the compiler only: nothing is converted or checked.
   */
  protected readonly toExercise = (exercise: ExerciseModel) => exercise as Item;
  readonly #marks = new Choices<CompletedExercise>('completed exercises', () =>
    lastValueFrom(this.workouts.getCompleteExData(this.workout().assign_id ?? '')),
  );
  /**
   * Adds the marks to what a completed plan waits for. `isLoaded` reads this override, so the
   * groups don't appear before the marks are there.
   */
  override readonly lists = computed(() =>
    this.isCompleted() ? [this.exercises, this.records, this.#marks] : [this.exercises],
  );

  protected readonly notes = computed(() => notesOf(this.record()));
  /**
   * Recorded sets take the place of planned ones here, and each item gets its `is_completed`.
   */
  readonly #items = computed(() =>
    withRecord(this.exercises.rows(), storedSetsOf(this.record()), this.#marks.rows()),
  );
  /**
   * In a completed plan, a group of two exercises of which only the first was done gives a table
   * and then null. Before completion, both keep their planned tables.
   */
  protected readonly groups = computed(() => {
    // Until the record has loaded, planned values could be mistaken for recorded ones.
    if (!this.isLoaded()) return [];
    // Notes and groups are matched by position, so both have to be made from the same items in the
    // same order.
    const notes = groupNotes(this.#items(), this.notes().groups);
    return groupItems(this.#items()).map((items, position) => ({
      items,
      // Skipped exercises have no recorded sets.
      tables: plannedTables(items).map((table, index) =>
        this.isCompleted() && !items[index].is_completed ? null : table,
      ),
      note: notes[position].note,
    }));
  });
  protected readonly startNotes = computed(() => typedNote(this.workout().qz_start_notes));
  protected readonly endNotes = computed(() => typedNote(this.workout().qz_end_notes));

  /**
   * The id on the first stored set comes before the record's own. The final "" makes undoing stop
   * with a message.
   */
  protected readonly recordId = computed(
    () => storedSetsOf(this.record()).at(0)?.record_id ?? this.record()?.id ?? '',
  );
  readonly canEdit = computed(() => Boolean(this.openEdit()));

  edit(): Promise<void> {
    return this.closeThen(this.openEdit(), this.planWithExercises());
  }

  /**
   * Null reopens the record or starts the first one, with the merged items, notes and marks.
   * Otherwise the plain plan goes in with the fresh exercises, so nothing from the old record is
   * carried into the new workout.
   */
  protected async openRecording(another: readonly Item[] | null): Promise<void> {
    const { summary, groups } = this.notes();
    const before = {
      workout: {
        ...this.workout(),
        date_history: this.record()?.date_history,
        record_notes: summary,
        record_exercises_notes: groups,
        record_key: this.record()?.record_key,
      },
      exercises: this.#items(),
      isCompleted: this.isCompleted(),
      completeExData: this.#marks.rows(),
    };
    const recorded = await this.modals.openModal(QzClientWorkoutStepRecord, {
      ...(another ? { workout: this.workout(), exercises: another } : before),
      client: this.client(),
      recordId: this.recordId(),
      isAnother: another !== null,
    });
    // Leaving the recording screen without a result keeps the preview open and unchanged.
    if (recorded) await this.handle.dismiss({ isUpdate: true });
  }

  readonly assignToClient = (): Promise<void> =>
    this.closeAfter(this.modals.openModal(WorkoutAssignClientModal, { workout: this.workout() }));
}
