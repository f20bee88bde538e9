/*
 * Adapts the category endpoint to the cached list it extends. Reading replaces the base class's
 * request and reshapes the reply, while edits and removals go through `hapiSet`.
 */
import { Injectable } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import { asRemoved } from '@core/data/removed';
import { type Reply, stripData } from '@core/data/reply';
import { ExpenseCategoryModel } from './expense-category.model';

/** Expense categories. Unlike other lists, they are read with the same request that writes them. */
@Injectable({ providedIn: 'root' })
export class ExpensesCategoryService extends CachedList<ExpenseCategoryModel> {
  protected readonly code = ExpenseCategoryModel.CODE;
  protected readonly record = ExpenseCategoryModel;

  protected override ask(code: string): Observable<Reply> {
    return this.hapiSet(code, { action: 'get' }).pipe(
      map((reply) => {
        // The rows sit one level deeper: `{ expense_categories: { result: [...] } }` becomes `{
        // expense_categories: [...] }`. Without the inner `result`, the outer one becomes
        // undefined, and `getAll` rejects.
        const { result } = stripData<{ readonly result?: unknown }>(reply, reply.message, {});
        return { ...reply, result: result ? { [String(reply.message)]: result } : undefined };
      }),
    );
  }

  setExpensesCategory(category: ExpenseCategoryModel): Observable<Reply> {
    // A new category has no id and sends null, as JSON would drop an undefined field.
    return this.hapiSet(this.code, { ...category, action: 'edit', id: category.id ?? null });
  }

  deleteExpensesCategory(category: ExpenseCategoryModel): Observable<Reply> {
    const removing = this.hapiSet(this.code, { ...category, action: 'delete', ids: [category.id] });
    return asRemoved(category.id, removing);
  }
}
