import { searchTest } from '@core/records/texts';
import { ExerciseModel } from '../exercise.model';

const PAGE_SIZE = 20;

/**
 * Pages of exercises: the business's own older ones, which are loaded all at once, followed by the library's.
 */
export class MergedPages {
  /** Converted to models only when shown, as there may be thousands. */
  readonly #own: readonly Partial<ExerciseModel>[];
  readonly #ids: ReadonlySet<string>;
  readonly #ownPages: number;

  constructor(customs: readonly object[], text: string) {
    const matchesSearch = searchTest(text);
    this.#own = customs.filter(({ name }: Partial<ExerciseModel>) => matchesSearch(name ?? ''));
    this.#ids = new Set(this.#own.map(({ id }) => String(id)));
    this.#ownPages = Math.max(1, Math.ceil(this.#own.length / PAGE_SIZE));
  }

  /**
   * The library page to load for a page of the list, or null while the business's own exercises fill the
   * page.
   */
  libraryPage(page: number): number | null {
    return page < this.#ownPages ? null : page - this.#ownPages + 1;
  }

  /** A page of the list, without exercises that are already in the business's own. */
  rows(page: number, library: readonly object[]): readonly ExerciseModel[] {
    const own = this.#own.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE);
    return [
      ...own.map((exercise) => new ExerciseModel({ ...exercise, is_custom_exercise: true })),
      ...library.map((row) => new ExerciseModel(row)).filter(({ id }) => !this.#ids.has(String(id))),
    ];
  }
}
