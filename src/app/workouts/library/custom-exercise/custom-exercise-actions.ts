/*
 * Wraps the changes to a custom exercise in their dialogs: `edit` loads the categories and opens
 * the form, while `remove` asks first and then deletes. Nothing is remembered between calls. The
 * return values tell the caller the outcome, and updating a displayed list is left to the caller.
 */
import { Injectable, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ExerciseCategoryService } from '../exercise-category.service';
import type { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { CustomExerciseForm } from './custom-exercise-form.component';

/** Edits and deletes the business's own exercises for older plans. */
@Injectable({ providedIn: 'root' })
export class CustomExerciseActions {
  readonly #categories = inject(ExerciseCategoryService);
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  /**
   * Opens the form, for a new exercise if null. Returns the saved exercise, or undefined if nothing changed.
   */
  async edit(exercise: ExerciseModel | null): Promise<ExerciseModel | undefined> {
    // Loaded before the form opens, because the form takes the first category as the default for a
    // new exercise.
    const exerciseCategories = await this.#loader.during(() => this.#categories.getAll());
    // A cancelled form can still return an exercise, namely when its video was changed in the
    // meantime.
    const result = await this.#modal.openModal(CustomExerciseForm, { exercise, exerciseCategories });
    return result?.exerciseChanged;
  }

  /** Returns whether the exercise was deleted. */
  async remove({ id }: ExerciseModel): Promise<boolean> {
    // Looked up before the question, because it becomes part of the message. It is added right
    // after the question mark, so it must bring its own space or line break.
    const uses = await this.#loader.duringVisit(() => this.#exercises.usesOf(id));
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirmation',
        message: `Are you sure you want to remove this custom exercise?${uses}`,
        no: 'Cancel',
        yes: 'OK',
      },
      send: () => this.#exercises.deleteCustomExercise(id),
      rule: 'result',
      refused: 'An error occurred. Please try again',
    });
    // Reduces the outcome to a boolean; anything falsy from `runWrite` counts as not deleted.
    return Boolean(removed);
  }
}
