import { searchTest } from '@core/records/texts';
import { ExerciseModel } from '../exercise.model';

const STEP = 20;

/** The business's older exercises, which come all at once, with the pages of the library behind them. */
export class MergedPages {
  /** As they came: of thousands only few are drawn. */
  readonly #own: readonly Partial<ExerciseModel>[];
  readonly #ids: ReadonlySet<string>;
  readonly #ownPages: number;

  constructor(customs: readonly object[], text: string) {
    const isFound = searchTest(text);
    this.#own = customs.filter(({ name }: Partial<ExerciseModel>) => isFound(name ?? ''));
    this.#ids = new Set(this.#own.map(({ id }) => String(id)));
    this.#ownPages = Math.max(1, Math.ceil(this.#own.length / STEP));
  }

  /** Which page of the library belongs to a page of the list; none while there are enough of the others. */
  libraryPage(page: number): number | null {
    return page < this.#ownPages ? null : page - this.#ownPages + 1;
  }

  /** A page of the list. What comes twice stays where it was first. */
  rows(page: number, library: readonly object[]): readonly ExerciseModel[] {
    const own = this.#own.slice((page - 1) * STEP, page * STEP);
    return [
      ...own.map((exercise) => new ExerciseModel({ ...exercise, is_custom_exercise: true })),
      ...library.map((row) => new ExerciseModel(row)).filter(({ id }) => !this.#ids.has(String(id))),
    ];
  }
}
