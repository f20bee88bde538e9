import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { ExerciseModel } from '../../library/exercise.model';
import { ExerciseService } from '../../library/exercise.service';

/** How many are drawn at once: some muscles have a thousand exercises, and the service sends them all. */
const STEP = 40;

/** For the `load` of a list: the library's exercises with an option, such as a muscle. */
export class CategoryExercises {
  readonly #exercises = inject(ExerciseService);
  #rows: readonly ExerciseModel[] = [];

  async load(section: string, category: string, page: number): Promise<readonly ExerciseModel[]> {
    if (page === 1) {
      const reply = await lastValueFrom(this.#exercises.getQzExercisesByCategory({ section, category }));
      this.#rows = rowsOf(reply).map((row) => new ExerciseModel(row));
    }
    return this.#rows.slice((page - 1) * STEP, page * STEP);
  }
}
