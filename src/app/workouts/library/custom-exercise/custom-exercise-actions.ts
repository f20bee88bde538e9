import { Injectable, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ExerciseCategoryService } from '../exercise-category.service';
import type { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { CustomExerciseForm } from './custom-exercise-form.component';

/** What lists can do with the business's own exercises of the older library. */
@Injectable({ providedIn: 'root' })
export class CustomExerciseActions {
  readonly #categories = inject(ExerciseCategoryService);
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  /** Resolves to the exercise as it is now, a new one without one to change, or to nothing when all is as it was. */
  async edit(exercise: ExerciseModel | null): Promise<ExerciseModel | undefined> {
    const exerciseCategories = await this.#loader.during(() => this.#categories.getAll());
    const result = await this.#modal.openModal(CustomExerciseForm, { exercise, exerciseCategories });
    return result?.exerciseChanged;
  }

  /** Whether it is gone. */
  async remove({ id }: ExerciseModel): Promise<boolean> {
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
    return Boolean(removed);
  }
}
