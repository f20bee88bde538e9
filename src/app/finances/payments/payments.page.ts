/*
 * Lists payments page by page and lets the user filter, add, edit, refund and remove them. The
 * list loads through `PaymentService` with the applied filter, while the menu of a row comes from
 * `PaymentActions`, which calls back here once something has changed. Refunds and removals are
 * then patched into the loaded rows, whereas additions and edits load the list again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { PricePipe } from '@core/pipes/price.pipe';
import { toDateTime } from '@core/records/days';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PaymentActions } from '../payment-actions.service';
import { AddPaymentModal } from '../payment-modal/add-payment-modal.component';
import { PaymentModal } from '../payment-modal/payment-modal.component';
import { PaymentModel } from '../payment.model';
import { PaymentService } from '../payment.service';
import { NO_FILTER, activeFilterCount, toRequest } from './payment-filter';
import { PaymentItemComponent } from './payment-item.component';
import { PaymentFilterModal } from './payment-filter-modal.component';

/**
 * Used both as the request's limit and as the list's page size, which must agree for the list to
 * tell a full page from the last one.
 */
const LIMIT = 20;

/** All payments that the business has recorded. */
@Component({
  selector: 'app-payments',
  imports: [FilterButtonComponent, ListFrameComponent, PageHeaderComponent, PaymentItemComponent],
  template: `
    <app-page-header title="Payments" />
    <app-filter-button [count]="filterCount()" (click)="changeFilter()" />
    <app-list-frame
      [list]="list"
      skeleton="four-lines"
      picture="assets/icon/client_transactions_empty.svg"
      text="No payments to display"
      [action]="isAccessPayment ? 'New payment' : ''"
      (add)="add()"
    >
      @for (payment of list.rows(); track payment.id) {
        <app-payment-item [payment]="payment" (open)="open(payment)" />
      }
    </app-list-frame>
  `,
})
export default class PaymentsPage extends BasePage {
  readonly #actions = inject(PaymentActions);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #payments = inject(PaymentService);
  readonly #price = inject(PricePipe);

  /** The applied filter, and the choices shown when the filter is next opened. */
  readonly #filter = signal(NO_FILTER);
  /**
   * Differs from `#filter` after the user goes back from the filter modal: the choices are kept
   * here but the list doesn't use them.
   */
  readonly #nextFilter = signal(NO_FILTER);
  protected readonly filterCount = computed(() => activeFilterCount(this.#filter()));
  protected readonly isAccessPayment = this.#actions.isAllowed;
  protected readonly list = new PagedList<PaymentModel>({
    // The filter is read on each load, so further pages are requested with the same fields as the
    // first for as long as the filter stays the same.
    load: ({ offset }) => this.#payments.getPayments({ offset, limit: LIMIT, ...toRequest(this.#filter()) }),
    // `changeFilter` only sets `#filter` and doesn't reload, so this is how the list learns that
    // its rows are out of date.
    dependsOn: () => this.#filter(),
    pageSize: LIMIT,
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected open(payment: PaymentModel): void {
    const title = `${payment.client?.shownName ?? ''} | ${this.#price.transform(payment.amount)}`;
    const actions = this.#actions.menu(payment, {
      edit: () => this.#edit(payment),
      refunded: () => {
        // Marks the payment as refunded in full: for an amount of 20, `refundableAmount` becomes
        // 20 - 20 = 0 and the row shows "(refunded)". The model's fields are readonly, so the row
        // is replaced by a new model and not changed in place.
        const refund = { refunded: true, refunded_amount: payment.amount, refunded_on: toDateTime() };
        this.list.replaceRow(new PaymentModel({ ...payment, ...refund }));
      },
      removed: () => this.list.dropRow(payment),
    });
    void this.#menu.open(title, actions);
  }

  async #edit(payment: PaymentModel): Promise<void> {
    const change = await this.#modal.openModal(PaymentModal, { _payment: payment });
    // A removed payment just leaves the loaded rows. After an edit the payment may belong
    // elsewhere in the list or no longer match the filter, so the list is loaded again. Closing
    // without a change does neither.
    if (change?.role === 'delete') this.list.dropRow(payment);
    else if (change) await this.list.reload();
  }

  protected async add(): Promise<void> {
    // Covers just the rows loaded so far under the current filter, so a recent payment outside
    // them still counts as unseen when the new one is saved.
    const payments_seen = this.list.rows().map(({ id }) => id);
    const payment = new PaymentModel({ date: toDateTime(), payments_seen });
    const inputs = { payment, onlyPayment: true, allowSelectClient: true };
    if (await this.#modal.openModal(AddPaymentModal, inputs)) await this.list.reload();
  }

  protected async changeFilter(): Promise<void> {
    // Opens with the remembered choices and not the applied ones, so the user can pick up where
    // they left off.
    const result = await this.#modal.openModal(PaymentFilterModal, { data: this.#nextFilter() });
    if (!result) return;
    this.#nextFilter.set(result.filter);
    // Choosing a client and then going back changes only `#nextFilter`: the count and the list
    // stay the same, and the client is still selected next time. Setting the very same object
    // again, such as `NO_FILTER` when nothing is filtered, doesn't notify the signal's readers.
    if (result.isSet) this.#filter.set(result.filter);
  }
}
