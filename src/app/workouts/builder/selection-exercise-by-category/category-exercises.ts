import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { ExerciseModel } from '../../library/exercise.model';
import { ExerciseService } from '../../library/exercise.service';

/** How many are drawn at once: some muscles have a thousand exercises, and the service sends them all. */
const STEP = 20;

/** For the `load` of a list: the library's exercises with an option, such as a muscle. */
export class CategoryExercises {
  readonly #exercises = inject(ExerciseService);
  /** By option, as a late reply must not change what another one shows. */
  readonly #rows = new Map<string, readonly object[]>();

  async load(section: string, category: string, page: number): Promise<readonly ExerciseModel[]> {
    const key = JSON.stringify([section, category]);
    if (page === 1) {
      const reply = await lastValueFrom(this.#exercises.getQzExercisesByCategory({ section, category }));
      this.#rows.set(key, rowsOf(reply));
    }
    const rows = this.#rows.get(key) ?? [];
    return rows.slice((page - 1) * STEP, page * STEP).map((row) => new ExerciseModel(row));
  }
}
