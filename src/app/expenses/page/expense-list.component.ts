import { Component, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { createOutline, trashOutline } from 'ionicons/icons';
import type { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ExpenseModal } from '../editor/expense-modal.component';
import { ExpenseModel } from '../expense.model';
import { ExpensesService } from '../expenses.service';
import { ExpenseItemComponent } from './expense-item.component';

addIcons({ createOutline, trashOutline });

/** Expenses, with all that can be done with them. The page brings the list. */
@Component({
  selector: 'app-expense-list',
  imports: [ExpenseItemComponent, ListFrameComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="four-lines"
      picture="assets/icon/client_transactions_empty.svg"
      [text]="upcoming() ? 'No recurring expenses to display' : 'No expenses to display'"
      [action]="upcoming() ? '' : 'New expense'"
      [refresh]="refresh()"
      (add)="edit(newExpense())"
    >
      @for (expense of list().rows(); track expense.id) {
        <app-expense-item [expense]="expense" (open)="open(expense)" />
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ExpenseList {
  readonly #expenses = inject(ExpensesService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  readonly list = input.required<PagedList<ExpenseModel>>();
  /** They are the repeating ones that are still to come. */
  readonly upcoming = input(false);
  readonly refresh = input.required<() => Promise<unknown>>();
  /** Loads what a change may have changed. */
  readonly reload = input.required<() => Promise<unknown>>();

  protected readonly newExpense = () => new ExpenseModel({ date: toDay(now()) });

  protected open(expense: ExpenseModel): Promise<void> {
    const title = [expense.category?.name, this.#price.transform(expense.amount)].filter(Boolean).join(' | ');
    return this.#menu.open(title, [
      { text: 'Edit', icon: 'create-outline', act: () => this.edit(expense) },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(expense) },
    ]);
  }

  /** What was cut off may have been saved all the same, so that the list follows however the form was left. */
  protected async edit(expense: ExpenseModel): Promise<void> {
    await this.#modal.openModal(ExpenseModal, { expense });
    await this.reload()();
  }

  async #remove(expense: ExpenseModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: { header: 'Remove Expense', message: 'Are you sure you want to remove this expense?' },
      send: () => this.#expenses.deleteExpenses(expense.id),
      rule: 'result',
      ok: 'Expense removed',
    });
    if (removed) await this.reload()();
  }
}
