/*
 * Looks up a library exercise by its id and shows it read-only in the modal that suits its kind.
 * `open` goes through `find`, which can also be used alone when just the data is needed.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ExerciseDetailsModal } from '../library/exercise-details/exercise-details.component';
import { WorkoutExerciseDetailsModal } from '../library/exercise-editor/workout-exercise-details.component';
import { ExerciseModel } from '../library/exercise.model';
import { ExerciseService } from '../library/exercise.service';

/** Opens the details of an exercise in a plan, from the library. */
@Injectable({ providedIn: 'root' })
export class ExercisePreview {
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);

  /** Returns the exercise with this id. Throws if loading fails. */
  async find(id: string): Promise<ExerciseModel | undefined> {
    // The reply is a list even for one id, so the match is picked from it below. Both ids are
    // compared as strings, so 12 and "12" are the same exercise.
    const found = rowsOf(await lastValueFrom(this.#exercises.getQzExercises({ id })));
    return found
      .map((exercise) => new ExerciseModel(exercise))
      .find((exercise) => String(exercise.id) === String(id));
  }

  async open(id: string): Promise<void> {
    // An id without a match ends in a toast and no modal, whereas a failed request throws.
    const exercise = await this.#loader.duringVisit(() => this.find(id));
    if (!exercise) {
      this.#toast.danger('Exercise not found!');
      return;
    }
    if (exercise.is_qz_exercise)
      await this.#modal.openModal(WorkoutExerciseDetailsModal, { exercise, hideAllActions: true });
    else
      await this.#modal.openModal(ExerciseDetailsModal, { exercise, isPreview: true, hideAllActions: true });
  }
}
