/*
 * Shows an older plan as planned or, if there is a record, as it was done, and opens the modals
 * for editing, recording, assigning and viewing the graph. Loading and the shared state come from
 * `PlanPreview`; this class adds what is specific to older plans. Recording, assigning and the
 * graph pass their result to `closeAfter`, while `edit` decides for itself whether to close or
 * reload.
 */
import { Component, computed } from '@angular/core';
import type { ExerciseModel } from '../../library/exercise.model';
import { PlanPreview } from '../../preview/plan-preview';
import { PreviewFrameComponent } from '../../preview/preview-frame.component';
import { WorkoutGraph } from '../../recording/graph/workout-graph.component';
import { LegacyWorkoutAssignClientModal } from '../legacy-workout-assign-client/legacy-workout-assign-client.component';
import { OlderPlan } from '../older-plan';
import { PlanEntry } from '../plan-entry';
import { WorkoutEditModal } from '../workout-edit/workout-edit.component';
import { WorkoutRecord } from '../workout-record/workout-record.component';
import { PlanEntriesComponent } from './plan-entries.component';
import { plannedEntries, recordIdOf, recordedEntries } from './plan-view';
import { RecordedWorkoutModal } from './recorded-workout.component';

/** Shows the planned or recorded exercises of an older plan, with the actions for it. */
@Component({
  selector: 'app-workout-preview-modal',
  imports: [PlanEntriesComponent, PreviewFrameComponent],
  template: `
    <app-preview-frame title="Preview Workout" [preview]="this">
      <app-plan-entries [entries]="entries()" />
    </app-preview-frame>
  `,
})
export class WorkoutPreviewModal extends PlanPreview<PlanEntry> {
  protected readonly toExercise = (exercise: ExerciseModel) => new PlanEntry(exercise);
  protected readonly entries = computed(() => {
    // Until the record has loaded, planned values could be mistaken for recorded ones.
    if (!this.isLoaded()) return [];
    const record = this.record();
    // A record is combined with the plan's exercises, which supply the notes; without one, the
    // plan is shown as it is.
    return record ? recordedEntries(record, this.exercises.rows()) : plannedEntries(this.exercises.rows());
  });
  protected readonly recordId = computed(() => recordIdOf(this.record()));
  /** Clients' copies of older plans can't be edited. */
  readonly canEdit = computed(() => !this.isClientView());

  async edit(): Promise<void> {
    // Kept in a variable because the result is compared with this very object below.
    const workout = new OlderPlan(this.planWithExercises());
    const edited = await this.modals.openModal(WorkoutEditModal, { workout });
    if (!edited) return;
    // A different object means the plan was saved, so the preview closes and reports the update.
    // The same object means nothing was saved, but if custom exercises were deleted, the list is
    // loaded again.
    if (edited.workoutEdited !== workout) await this.handle.dismiss({ isUpdate: true });
    else if (edited.hasDeletedCustomExercise) await this.exercises.load();
  }

  /**
   * With a list, even an empty one, a separate workout is recorded: it gets those exercises and no
   * earlier date. With null, the plan itself is recorded, and if it is already completed, its
   * record date is passed so that the existing record is edited.
   */
  protected openRecording(another: readonly PlanEntry[] | null): Promise<void> {
    return this.closeAfter(
      this.modals.openModal(WorkoutRecord, {
        workout: another
          ? { ...this.workout(), exercises: another, date_history: null }
          : this.planWithExercises(),
        clientId: this.client()?.id,
        isEdit: this.isCompleted() && !another ? this.workout().completed_record_date : null,
        isAnother: another !== null,
      }),
    );
  }

  /**
   * The plan is wrapped again because the form expects a `WorkoutModel` object, not plain data.
   */
  readonly assignToClient = (): Promise<void> =>
    this.closeAfter(
      this.modals.openModal(LegacyWorkoutAssignClientModal, { workout: new OlderPlan(this.workout()) }),
    );

  override onViewGraph(): Promise<void> {
    const inputs = {
      workout: this.planWithExercises(),
      client: this.client(),
      // Lets the graph open a recorded workout without knowing the modal for older plans; the name
      // comes from the plan on show.
      onOpenWorkoutPreview: (record: object) =>
        this.modals.openModal(RecordedWorkoutModal, { record, name: this.workout().name }),
    };
    return this.closeAfter(this.modals.openModal(WorkoutGraph, inputs));
  }
}
