/*
 * Shows transactions by day and turns a tap on a row into a menu of actions that suits a payment
 * or a charge. Editing, refunding, removing and adding all end in `#updateList`, which tells the
 * page about the change and then brings the list up to date. The list belongs to the page, but
 * this component replaces and drops rows in it and reloads it. A new action should go through
 * `#updateList` too, or the page won't hear of it.
 */
import { Component, inject, input, output } from '@angular/core';
import type { PagedList } from '@core/data/paged-list';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { toDateTime } from '@core/records/days';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { FinancesService } from '../finances.service';
import type { MoneyChange } from '../money-change';
import { PaymentActions } from '../payment-actions.service';
import { AddPaymentModal } from '../payment-modal/add-payment-modal.component';
import { CustomChargeModal } from '../payment-modal/custom-charge-modal.component';
import { PaymentModal } from '../payment-modal/payment-modal.component';
import { PaymentModel } from '../payment.model';
import { TransactionModel } from '../transaction.model';
import { TransactionItemComponent } from './transaction-item.component';

/**
 * Charges and payments by day, each with a menu of actions. The page provides the list, loaded by
 * `getTransactions`, and can show something above the rows with `slot="above"`.
 */
@Component({
  selector: 'app-transaction-list',
  imports: [DayListComponent, ListFrameComponent, TransactionItemComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="three-lines"
      picture="assets/icon/client_transactions_empty.svg"
      [text]="text()"
      [action]="addable() ? (onlyPayments() ? 'New payment' : 'New transaction') : ''"
      [isDisplayOnly]="viewOnly()"
      [moreText]="onlyPayments() ? 'Loading more payments...' : 'Loading more...'"
      (add)="add()"
    >
      <ng-content select="[slot=above]" ngProjectAs="[slot=above]" />
      <app-day-list [rows]="list().rows()" [dateOf]="dateOf" [isLatestFirst]="true" headings="none">
        <ng-template let-row>
          <app-transaction-item-component
            [transaction]="row"
            [client]="client()"
            [showStatus]="showStatus()"
            [isOpenable]="isOpenable(row)"
            (open)="open(row)"
          />
        </ng-template>
      </app-day-list>
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class TransactionListComponent {
  readonly #actions = inject(PaymentActions);
  readonly #finances = inject(FinancesService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);

  readonly list = input.required<PagedList<TransactionModel>>();
  /** The client whose transactions these are. New ones are added for the same client. */
  readonly client = input<ClientModel | null>(null);
  readonly addable = input(true);
  /** The list has no charges, and none can be added. */
  readonly onlyPayments = input(false);
  /** Shown if the list is empty. */
  readonly text = input('No transactions yet');
  readonly viewOnly = input(false);
  /** Show the status of payments. */
  readonly showStatus = input(false);
  /**
   * Only passed on to the menu of a payment; the menu of a charge doesn't use it.
   */
  readonly isHideReceipt = input(false);
  /** Emits after the user has added, edited, refunded or removed something. The list updates itself. */
  readonly update = output<MoneyChange>();

  protected readonly dateOf = ({ date }: TransactionModel) => date;

  /** Payments that Ezidebit has taken can't be changed. */
  protected isOpenable(row: TransactionModel): boolean {
    // `viewOnly` closes every row. Otherwise an Ezidebit row opens only while it is marked as
    // deleteable, and other rows open regardless.
    return !this.viewOnly() && (!row.is_ezidebit || row.is_deleteable);
  }

  protected async open(row: TransactionModel): Promise<void> {
    // The title already says "Discount", so the minus is dropped: an amount of -20 is shown as 20.
    const size = row.kind === 'Discount' ? -Number(row.amount) : row.amount;
    const title = `${row.kind} | ${this.#price.transform(size)}`;
    // A charge's menu needs only the row, so it opens without a request. A payment is fetched
    // first, because its menu and the edit modal work on the full `PaymentModel`.
    if (!row.is_payment) return this.#menu.open(title, this.#chargeMenu(row));
    const id = row.payment_id ?? row.id ?? '';
    const payment = await this.#loader.duringVisit(() => this.#finances.getPayment(id));
    await this.#menu.open(title, this.#paymentMenu(row, payment));
  }

  #paymentMenu(row: TransactionModel, payment: PaymentModel): readonly MenuAction[] {
    const id = payment.id ?? row.id ?? '';
    return this.#actions.menu(payment, {
      isHideReceipt: this.isHideReceipt(),
      ezidebitId: row.is_ezidebit ? row.id : undefined,
      // If the modal gives back no change, `#updateList` does nothing.
      edit: async () =>
        this.#updateList(
          await this.#modal.openModal(PaymentModal, { _payment: payment, allowSelectClient: false }),
          row,
        ),
      // Marks the row as refunded at once, with the payment's full amount, and then reloads the
      // list for whatever else the refund changed.
      refunded: async () => {
        const refunded_amount = payment.amount;
        const refunded_tooltip = `${this.#price.transform(refunded_amount)} has been refunded`;
        const refunded = { status: 'refunded', refunded_amount, refunded_tooltip };
        // The spread copies the row's own fields but not getters such as `key` and `kind`, which
        // the new model derives again. The ids are the same, so the key is too.
        this.list().replaceRow(new TransactionModel({ ...row, ...refunded }));
        // The refund may also have ended what was paid for, and removed its charge.
        await this.#updateList({ role: 'updated', id }, row);
      },
      // The role "delete" drops the row without a reload.
      removed: () => this.#updateList({ role: 'delete', id }, row),
    });
  }

  #chargeMenu(row: TransactionModel): readonly MenuAction[] {
    const id = row.charge_id ?? '';
    const question = { header: 'Remove charge', message: 'Are you sure you want to remove this charge?' };
    return [
      {
        text: 'Edit',
        icon: 'create-outline',
        act: async () =>
          this.#updateList(await this.#modal.openModal(CustomChargeModal, { _transaction: row }), row),
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        // `reopen` is handed on to `removeCharge` along with the question. The row is dropped only
        // if that call reports success, so a charge that wasn't removed stays in the list.
        act: async (reopen) => {
          if (await this.#actions.removeCharge(id, question, reopen))
            await this.#updateList({ role: 'delete', id }, row);
        },
      },
    ];
  }

  /**
   * Opens the modal with a new payment. If the page belongs to a client, that client is fixed;
   * otherwise the user may choose one.
   */
  protected async add(): Promise<void> {
    const client = this.client();
    // Covers only the rows the list holds at this moment. A row without a `payment_id` adds
    // undefined.
    const payments_seen = this.list()
      .rows()
      .map(({ payment_id }) => payment_id);
    const payment = new PaymentModel({ date: toDateTime(), payments_seen });
    const inputs = { client, payment, allowSelectClient: !client, onlyPayment: this.onlyPayments() };
    await this.#updateList(await this.#modal.openModal(AddPaymentModal, inputs));
  }

  /**
   * `row` is the row that was acted on. It is left out after adding, as there is no row yet, and
   * then the list is reloaded whatever the role.
   */
  async #updateList(change: MoneyChange | undefined, row?: TransactionModel): Promise<void> {
    if (!change) return;
    // Emitted before the list is updated, so a listener can't rely on the list showing the change
    // yet.
    this.update.emit(change);
    if (change.role === 'delete' && row) this.list().dropRow(row);
    else await this.list().reload();
  }
}
