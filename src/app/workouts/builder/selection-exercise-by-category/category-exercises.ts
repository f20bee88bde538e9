import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { ExerciseModel } from '../../library/exercise.model';
import { ExerciseService } from '../../library/exercise.service';

/** Exercises shown at once. The service sends all of them, which can be a thousand for some muscles. */
const PAGE_SIZE = 20;

/** Loads the library's exercises with a given option, such as a muscle, page by page. */
export class CategoryExercises {
  readonly #exercises = inject(ExerciseService);
  /** Stored by option, so that a late response can't replace the exercises of another one. */
  readonly #rows = new Map<string, readonly object[]>();

  async load(section: string, category: string, page: number): Promise<readonly ExerciseModel[]> {
    const key = JSON.stringify([section, category]);
    if (page === 1) {
      const reply = await lastValueFrom(this.#exercises.getQzExercisesByCategory({ section, category }));
      this.#rows.set(key, rowsOf(reply));
    }
    const rows = this.#rows.get(key) ?? [];
    return rows.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map((row) => new ExerciseModel(row));
  }
}
