import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import type { ListRequest } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import type { ExerciseModel } from '../exercise.model';
import { ExerciseService } from '../exercise.service';
import { MergedPages } from './merge-exercises';

/** Searches all exercises available to the business, page by page, its own older ones first. */
export class ExerciseSearch {
  readonly #exercises = inject(ExerciseService);
  /** The business's own older exercises. The first page loads all of them. */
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
    const libraryPage = pages.libraryPage(page);
    return pages.rows(page, libraryPage ? await library(libraryPage) : []);
  }
}
