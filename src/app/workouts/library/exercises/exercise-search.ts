import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import type { ListRequest } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import type { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { MergedPages } from './merge-exercises';

/** For the `load` of a list: all exercises that the business can use and a text finds, its own older ones first. */
export class ExerciseSearch {
  readonly #exercises = inject(ExerciseService);
  /** The business's older exercises, which come all at once with the first page. */
  #customs: readonly object[] = [];

  async load({
    page,
    text,
  }: Pick<ListRequest<ExerciseModel>, 'page' | 'text'>): Promise<readonly ExerciseModel[]> {
    const library = async (number: number) =>
      rowsOf(await lastValueFrom(this.#exercises.getQzExercises({ page: number, searchTerm: text })));
    if (page === 1) {
      const customs = lastValueFrom(this.#exercises.getCustomExercises({ limit: 100_000 }));
      const [own, first] = await Promise.all([customs, library(1)]);
      this.#customs = rowsOf(own);
      const pages = new MergedPages(this.#customs, text);
      return pages.rows(1, pages.libraryPage(1) ? first : []);
    }
    const pages = new MergedPages(this.#customs, text);
    const number = pages.libraryPage(page);
    return pages.rows(page, number ? await library(number) : []);
  }
}
