/*
 * Reads, saves and removes expenses through the shared data base class. Rows name their category
 * and trainer only by id, so `getExpenses` reads those lists too and joins them into the models.
 * To show names added elsewhere, `refreshNames` has to finish before `getExpenses` starts.
 */
import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { TrainerService } from '@core/people/trainer.service';
import { ExpenseModel } from './expense.model';
import { ExpensesCategoryService } from './expenses-category.service';

const UPCOMING = 'upcoming';

@Injectable({ providedIn: 'root' })
export class ExpensesService extends BaseDataService {
  readonly #categories = inject(ExpensesCategoryService);
  readonly #trainers = inject(TrainerService);

  /** Returns a page of expenses, or of recurring expenses if `mode` is "upcoming". */
  async getExpenses(params: ServerRecord): Promise<readonly ExpenseModel[]> {
    // The three reads run at once, and a failure of one rejects the whole page. Removed categories
    // are included so that older expenses keep their category.
    const [reply, categories, trainers] = await Promise.all([
      lastValueFrom(this.hapiGet(ExpenseModel.CODE, params)),
      this.#categories.getAllWithRemoved(),
      this.#trainers.getAll(),
    ]);
    // `is_upcoming` comes from the request, not from the row. Ids are sorted as numbers, highest
    // first, since as text "9" would come before "10".
    return rowsOf<Partial<ExpenseModel>>(reply)
      .map(
        (row) =>
          new ExpenseModel({
            ...row,
            category: this.#categories.getById(categories, row.category_id),
            trainer: this.#trainers.getById(trainers, row.trainer_id),
            is_upcoming: params['mode'] === UPCOMING,
          }),
      )
      .sort((a, b) => Number(b.id) - Number(a.id));
  }

  /**
   * The latest version, or the given one if the service ignores the `id` and only returns recent expenses.
   */
  async getLatest(expense: ExpenseModel): Promise<ExpenseModel> {
    const { id, is_upcoming } = expense;
    // Spreading a false value adds nothing, so `mode` is sent only for a recurring expense.
    const request = { id, offset: 0, limit: 100, ...(is_upcoming && { mode: UPCOMING }) };
    const rows = rowsOf<Partial<ExpenseModel>>(await lastValueFrom(this.hapiGet(ExpenseModel.CODE, request)));
    const found = rows.find((row) => row.id === id);
    // Unlike in `getExpenses`, no category or trainer is joined in here, and `is_upcoming` is
    // carried over from the given expense.
    return found ? new ExpenseModel({ ...found, is_upcoming }) : expense;
  }

  /** Reloads categories and trainers with the next request, as others may have added some. */
  async refreshNames(): Promise<void> {
    await Promise.all([this.#categories.refreshStorage(), this.#trainers.refreshStorage()]);
  }

  saveExpenses(expense: object): Observable<Reply> {
    return this.hapiSet(ExpenseModel.CODE, expense);
  }

  deleteExpenses(id: string | undefined): Observable<Reply> {
    return this.hapiDelete(ExpenseModel.CODE, Number(id));
  }
}
