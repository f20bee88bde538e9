/*
 * Lists the client's payments that fit the amount due on an invoice and assigns the selected one.
 * A new payment can be made in a second modal instead, and is then assigned at once. Both ways end
 * in `#assign`, which closes this modal on success. If a new payment can't be assigned, it is
 * selected in the reloaded list so that the user can try again without paying twice.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, informationCircleOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { toDateTime } from '@core/records/days';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { InvoiceAssignPaymentModel } from '@app/finances/invoice-assign-payment.model';
import { PaymentActions } from '@app/finances/payment-actions.service';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { PaymentModal } from '@app/finances/payment-modal/payment-modal.component';
import { PaymentModel } from '@app/finances/payment.model';
import { InvoiceModel } from '../invoice.model';
import { InvoiceService } from '../invoice.service';
import { isAssignable } from './assignable';

addIcons({ checkmarkOutline, informationCircleOutline });

/**
 * Used both as the limit of each request and as the list's page size, so that the two can't
 * differ.
 */
const STEP = 20;

/** Assigns a payment to an invoice: an existing one, or a new one made here. */
@Component({
  selector: 'app-invoice-assign-payment-modal',
  imports: [IonIcon, ListFrameComponent, ModalFrameComponent, PlainDirective, PricePipe, SafePipe],
  templateUrl: './invoice-assign-payment-modal.component.html',
  styleUrl: './invoice-assign-payment-modal.component.css',
})
export class InvoiceAssignPaymentModal implements OnInit {
  readonly #categories = inject(PaymentCategoryService);
  readonly #invoices = inject(InvoiceService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<true>();

  readonly invoice = input(new InvoiceModel());
  readonly client = input<ClientModel>();

  protected readonly mayTakePayments = inject(PaymentActions).isAllowed;
  /**
   * The given client takes precedence. Without one, the client is taken from the invoice.
   */
  readonly #clientId = computed(() => this.client()?.id ?? this.invoice().client_id);
  protected readonly clientName = computed(() => this.client()?.full_name ?? this.invoice().client_name);
  protected readonly selectedId = signal('');
  protected readonly list = new PagedList<InvoiceAssignPaymentModel>({
    load: ({ offset, page }) =>
      this.#categories.getClientAssignPayments({
        client_id: this.#clientId(),
        iid: this.invoice().id,
        offset,
        page,
        limit: STEP,
      }),
    // Payments are filtered after loading, so fewer rows can be shown than were requested. The
    // server may send payments that exceed the amount due or have been refunded.
    arrange: (payments) => payments.filter((payment) => isAssignable(payment, this.invoice())),
    pageSize: STEP,
  });

  /**
   * Found among the rows shown, so an id that isn't listed gives undefined and `save` does
   * nothing. This also lets `selectedId` be set before its payment has been loaded.
   */
  protected readonly chosen = computed(() => this.list.rows().find(({ id }) => id === this.selectedId()));

  ngOnInit(): void {
    void this.list.enter();
  }

  protected async save(): Promise<void> {
    const payment = this.chosen();
    if (payment) await this.#assign(payment.id, payment.taken_from);
  }

  /**
   * Resolves to true only if the payment was assigned and the modal was dismissed. A failed write
   * leaves the modal open, and `openAddPaymentModal` relies on the false to offer another try.
   */
  async #assign(id: string, takenFrom?: string): Promise<boolean> {
    const assigned = await this.#writes.runWrite({
      send: () => this.#invoices.assignPayment(id, this.invoice().id ?? '', takenFrom),
      rule: 'result',
      ok: 'Payment successfully assigned to invoice!',
      refused: 'Applying payment to invoice failed!',
    });
    return Boolean(assigned) && this.handle.dismiss(true, 'assigned');
  }

  protected async openAddPaymentModal(): Promise<void> {
    // The amount due is both the suggested amount and the limit. An invoice of 150 with 30 paid
    // suggests 120 and allows no more.
    const { remainTotal: maxAmount } = this.invoice();
    const _payment = new PaymentModel({
      client: this.client(),
      client_id: this.#clientId(),
      date: toDateTime(),
      amount: maxAmount,
      payments_seen: this.list.rows().map(({ id }) => id),
    });
    // The client can't be changed, because the payment is meant for this client's invoice.
    const inputs = { _payment, allowSelectClient: false, options: { maxAmount } };
    const change = await this.#modal.openModal(PaymentModal, inputs);
    // Stops if no payment was added, or if the new one was assigned and this modal has closed. The
    // order of the two tests matters, as only an added payment may be assigned.
    if (change?.role !== 'added' || (await this.#assign(change.id))) return;
    // The payment was made, though it couldn't be assigned. Preselect it for another try.
    this.selectedId.set(change.id);
    // The new payment isn't among the loaded rows yet. It can be saved only once the reloaded list
    // contains it.
    await this.list.refresh();
  }
}
