import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { TrainerService } from '@core/people/trainer.service';
import { ExpenseModel } from './expense.model';
import { ExpensesCategoryService } from './expenses-category.service';

const UPCOMING = 'upcoming';

/** What the business spends. */
@Injectable({ providedIn: 'root' })
export class ExpensesService extends BaseDataService {
  readonly #categories = inject(ExpensesCategoryService);
  readonly #trainers = inject(TrainerService);

  /** A page of them; with the mode "upcoming" of the repeating ones that are still to come. */
  async getExpenses(params: ServerRecord): Promise<readonly ExpenseModel[]> {
    const rows = rowsOf<Partial<ExpenseModel>>(await lastValueFrom(this.hapiGet(ExpenseModel.CODE, params)));
    const [categories, trainers] = await Promise.all([this.#categories.getAll(), this.#trainers.getAll()]);
    return rows
      .map(
        (row) =>
          new ExpenseModel({
            ...row,
            category: this.#categories.getById(categories, row.category_id),
            trainer: this.#trainers.getById(trainers, row.trainer_id),
            is_upcoming: params['mode'] === UPCOMING,
          }),
      )
      .sort((one, other) => Number(other.id) - Number(one.id));
  }

  /** The next read asks for categories and trainers too: others may have added some. */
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
