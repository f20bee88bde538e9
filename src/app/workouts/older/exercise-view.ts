/*
 * Opens the same details modal in two ways. Outside the client app the exercise is passed on as it
 * is. In the client app its details are fetched first, behind the loader, and added to a copy that
 * is shown in the client view.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { StorageService } from '@core/session/storage.service';
import { ExerciseDetailsModal } from '../library/exercise-details/exercise-details.component';
import { type ExerciseDetails, ExerciseModel } from '../library/exercise.model';
import { ExerciseService } from '../library/exercise.service';

/** Opens the details of an exercise in an older plan, for trainers and clients. */
@Injectable({ providedIn: 'root' })
export class ExerciseView {
  readonly #exercises = inject(ExerciseService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #storage = inject(StorageService);

  async open(exercise: ExerciseModel): Promise<void> {
    if (!this.#storage.isClientApp()) {
      await this.#modal.openModal(ExerciseDetailsModal, { exercise });
      return;
    }
    const details = await this.#loader.duringVisit(async () =>
      payloadOf<ExerciseDetails>(await lastValueFrom(this.#exercises.getExerciseDetails(exercise.id ?? ''))),
    );
    // A new model is built rather than changing the given one, which belongs to the caller's plan.
    // The fetched details replace those it may already have.
    const inputs = { exercise: new ExerciseModel({ ...exercise, details }), isClientView: true };
    await this.#modal.openModal(ExerciseDetailsModal, inputs);
  }
}
