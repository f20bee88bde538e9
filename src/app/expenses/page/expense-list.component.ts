/*
 * Shows one paged list of expenses and carries out the actions on its rows. Pressing a row opens a
 * menu that leads to the editor or to a confirmed removal, and the parent's `reload` follows once
 * that is done. The list and both callbacks belong to the parent, so this component keeps no rows
 * of its own and serves past and upcoming expenses alike.
 */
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

/** Lists the page's expenses, with a menu to edit or remove each. */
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
  /** Whether these are upcoming recurring expenses. */
  readonly upcoming = input(false);
  /**
   * Passed on to the list frame as it is, whereas `reload` is called here after a change.
   */
  readonly refresh = input.required<() => Promise<unknown>>();
  /** Reloads every list that a change may affect. */
  readonly reload = input.required<() => Promise<unknown>>();

  /**
   * Makes a new model on each call, so the date is the day on which the button is pressed and no
   * two forms share a model.
   */
  protected readonly newExpense = () => new ExpenseModel({ date: toDay(now()) });

  protected open(expense: ExpenseModel): Promise<void> {
    // A missing category is filtered out, so the title is then the price alone, without a leading
    // separator.
    const title = [expense.category?.name, this.#price.transform(expense.amount)].filter(Boolean).join(' | ');
    return this.#menu.open(title, [
      { text: 'Edit', icon: 'create-outline', act: () => this.edit(expense) },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(expense) },
    ]);
  }

  /** Reloads however the form was closed, as an interrupted request may still have been saved. */
  protected async edit(expense: ExpenseModel): Promise<void> {
    await this.#modal.openModal(ExpenseModal, { expense });
    // The first call reads the input and the second runs the function it holds.
    await this.reload()();
  }

  async #remove(expense: ExpenseModel): Promise<void> {
    // Starts with a line break because it is appended to the question in the same message.
    const series = expense.is_upcoming ? '<br/>It will no longer be repeated. Past ones stay.' : '';
    const removed = await this.#writes.runWrite({
      ask: { header: 'Remove Expense', message: `Are you sure you want to remove this expense?${series}` },
      // Wrapped in a function, so the delete request is not even created until `runWrite` calls
      // it.
      send: () => this.#expenses.deleteExpenses(expense.id),
      rule: 'result',
      ok: 'Expense removed',
    });
    // Unlike after editing, the lists are left alone unless `runWrite` reports success, for
    // instance when the removal was not confirmed.
    if (removed) await this.reload()();
  }
}
