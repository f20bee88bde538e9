/*
 * Shows an invoice as markup from the service, lists its payments and offers the actions on it.
 * `record` starts as the input and is the shared state: the loads, the menu and the questions read
 * it, and a reload or an edit can replace it. Assigning, editing and removing fetch the latest
 * version first, then open a modal or send a write, and `#showChange` reloads the parts if the
 * invoice stays open. The modal ends by handing an `InvoiceChange`, or nothing, to its opener. In
 * the client app only the preview is loaded, and the menu offers just the download.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  cashOutline,
  createOutline,
  downloadOutline,
  ellipsisVertical,
  mailOutline,
  trashOutline,
} from 'ionicons/icons';
import { lastValueFrom, map } from 'rxjs';
import { Figures } from '@core/data/figures';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { DownloadService } from '@core/device/download.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import type { ClientModel } from '@core/people/client.model';
import { hasMail } from '@core/people/reach';
import { PricePipe } from '@core/pipes/price.pipe';
import { markup } from '@core/records/markup';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { LoadMoreComponent } from '@core/ui/load-more/load-more.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { TransactionItemComponent } from '@app/finances/transaction-list/transaction-item.component';
import { TransactionModel } from '@app/finances/transaction.model';
import { InvoiceAssignPaymentModal } from '../assign-payment/invoice-assign-payment-modal.component';
import { AddInvoiceModal } from '../editor/add-invoice-modal.component';
import { InvoiceModel, type InvoicePreviewModel } from '../invoice.model';
import { INVOICES_STEP, InvoiceService } from '../invoice.service';
import { isSent, mailIn } from '../mail-outcome';
import { OwedNow } from '../owed-now.component';
import { clientInvoiceNumber } from './client-invoice-number';
import { PreviewInvoice } from './preview-invoice.component';

// The template and the menu refer to these icons by name, such as 'cash-outline', so they are
// registered before the component renders. Add an icon here when using a new name.
addIcons({ cashOutline, createOutline, downloadOutline, ellipsisVertical, mailOutline, trashOutline });

/** A change to the invoice. The modal closes without one if nothing has changed. */
export interface InvoiceChange {
  /**
   * The version last held by the modal or, after an email, a copy marked as sent.
   */
  readonly invoice: InvoiceModel;
  readonly action:
    typeof InvoiceModel.DELETE_ACTION | typeof InvoiceModel.UPDATE_ACTION | typeof InvoiceModel.EMAIL_ACTION;
}

/** An invoice with its payments and actions. Clients can only read and download it. */
@Component({
  selector: 'app-invoice-details-component',
  imports: [
    IonIcon,
    LoadMoreComponent,
    ModalFrameComponent,
    OwedNow,
    PreviewInvoice,
    RetryComponent,
    SaveFooterComponent,
    SkeletonComponent,
    TransactionItemComponent,
  ],
  template: `
    <app-modal-frame title="Invoice preview" [back]="leave">
      <button slot="end" type="button" class="bar-button" aria-label="Actions" (click)="openMenu()">
        <ion-icon name="ellipsis-vertical" />
      </button>
      <app-retry [lists]="parts" />
      @if (view(); as data) {
        <app-preview-invoice [data]="data" [invoice]="record()" />
      } @else if (!preview.hasFailed()) {
        <app-skeleton kind="facts" [count]="3" />
      }
      @if (showsBalance() && record(); as invoice) {
        <app-owed-now [clientId]="invoice.client_id ?? ''" [name]="invoice.client_name ?? 'The client'" />
      }
      @if (payments.rows().length) {
        <h2 class="heading">Payments</h2>
        @for (payment of payments.rows(); track payment) {
          <app-transaction-item-component [transaction]="payment" />
        }
        @if (payments.hasMore() && !payments.hasFailed()) {
          <app-load-more [load]="payments.more" />
        }
      }
      @if (!isClientApp()) {
        <app-save-footer slot="foot" text="Send" [disabled]="!view()" [save]="send" />
      }
    </app-modal-frame>
  `,
  styles: `
    app-transaction-item-component {
      position: relative;
      display: block;
    }

    app-transaction-item-component + app-transaction-item-component::before {
      position: absolute;
      top: 0;
      right: 0;
      left: var(--side);
      height: var(--hairline);
      background: var(--line);
      content: '';
    }
  `,
})
export class InvoiceDetailsComponent implements OnInit {
  readonly #download = inject(DownloadService);
  readonly #invoices = inject(InvoiceService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<InvoiceChange>();

  readonly invoice = input(new InvoiceModel());
  readonly client = input<ClientModel>();
  readonly isClientApp = input(false);

  /** The latest version of the invoice, which may have been changed here or by someone else. */
  protected readonly record = linkedSignal(() => this.invoice());
  /**
   * Falls back to an empty string for an invoice without an id, so that the requests below get a
   * string.
   */
  readonly #id = computed(() => this.record().id ?? '');
  /**
   * Set by `#showChange` and not reset, so that leaving some time after an edit or a payment still
   * reports a change.
   */
  readonly #isChanged = signal(false);
  readonly #times = { preview: signal(0), record: signal(0) };

  /**
   * Null until the preview arrives, and again during the reload after a change. Meanwhile the
   * template shows the skeleton, unless the load failed, and the Send button is disabled.
   */
  protected readonly view = signal<InvoicePreviewModel | null>(null);
  protected readonly preview = new Figures({
    name: 'invoice',
    time: () => this.#times.preview,
    read: () => {
      // For id '7', the number 'INV-7' ends with the id and gives '7'. 'INV-0012' doesn't, so its
      // prefix is cut off and '0012' is requested. The business asks with the id itself.
      const id = this.isClientApp() ? clientInvoiceNumber(this.invoice()) : this.#id();
      return lastValueFrom(this.#invoices.getPreview(id));
    },
    show: (view) => this.view.set(view),
  });
  protected readonly payments = new PagedList<TransactionModel>({
    // Turns each row into a `TransactionModel`, so that the transaction item can show it. `type`
    // is taken out of the row and becomes the description, and `is_payment` is set here whatever
    // the row says.
    load: ({ offset }) =>
      this.#invoices
        .getInvoicePayments({ iid: this.#id(), offset })
        .pipe(
          map((rows) =>
            rows.map(
              ({ type, ...payment }) =>
                new TransactionModel({ ...payment, description: type, is_payment: true }),
            ),
          ),
        ),
    pageSize: INVOICES_STEP,
  });
  readonly #latest = new Figures({
    name: 'invoice',
    time: () => this.#times.record,
    read: () => lastValueFrom(this.#invoices.getInvoice(this.record())),
    show: (row) => {
      // Without a row the record stays as it was, so the actions still have an invoice to work
      // with.
      if (row) this.record.set(new InvoiceModel(row));
    },
  });
  /**
   * Combines two sources: the amounts of the record and the status of the preview. With a total of
   * 100 and 40 paid it is true, but a preview status of 'paid' makes it false. While there is no
   * preview, the amounts alone decide.
   */
  readonly #isUnpaid = computed(() => {
    const { total, paid } = this.record();
    return total > paid && this.view()?.status !== 'paid';
  });
  /** For an unpaid invoice, show the business what the client owes before it sends the invoice. */
  protected readonly showsBalance = computed(
    () => !this.isClientApp() && Boolean(this.view() && this.record().client_id) && this.#isUnpaid(),
  );
  /**
   * What the retry component gets. The payments are wrapped because their list is reloaded with
   * `refresh`, while the preview can be passed as it is.
   */
  protected readonly parts = [
    this.preview,
    {
      name: 'payments',
      hasFailed: this.payments.hasFailed,
      refusal: this.payments.refusal,
      load: this.payments.refresh,
    },
  ];

  constructor() {
    leaveWhenGone(
      () => [this.preview, this.#latest],
      () => this.handle.dismiss(),
    );
  }

  ngOnInit(): void {
    this.#load();
  }

  /**
   * Starts the loads side by side without waiting, as each one shows its own result. A client gets
   * no payments and no newer record, so there `record` stays the input.
   */
  #load(): void {
    void this.preview.load();
    if (this.isClientApp()) return;
    void this.payments.refresh();
    void this.#latest.load();
  }

  /** Shows a change at once, and marks it for the list behind this modal. */
  #showChange(invoice = this.record()): void {
    // The record comes first, because `#load` takes the id from it.
    this.record.set(invoice);
    this.#isChanged.set(true);
    // The old preview shows the invoice before the change. Clearing it also hides the balance
    // until the new one arrives.
    this.view.set(null);
    this.#load();
  }

  /**
   * An arrow function, because the template passes it to the frame as a value and it has to keep
   * `this`. The same goes for `send`.
   */
  protected readonly leave = (): Promise<boolean> => this.#close();

  #close(action?: InvoiceChange['action'], invoice = this.record()): Promise<boolean> {
    const reported = this.#isChanged() ? InvoiceModel.UPDATE_ACTION : action;
    // With neither an action nor a change, `reported` is undefined, and so is the value with which
    // the modal closes.
    return this.handle.dismiss(reported && { invoice, action: reported });
  }

  /**
   * The entries are decided as the menu opens, from the record held at that moment. It can be out
   * of date, so assigning, editing and removing load the latest version themselves.
   */
  protected openMenu(): void {
    const invoice = this.record();
    const isBusiness = !this.isClientApp();
    void this.#menu.open(`Invoice #${invoice.id}`, [
      {
        text: 'Assign payment',
        icon: 'cash-outline',
        isShown: isBusiness && this.#isUnpaid(),
        act: () => this.#assignPayment(),
      },
      { text: 'Edit Invoice', icon: 'create-outline', isShown: isBusiness, act: () => this.#edit() },
      { text: 'Download PDF', icon: 'download-outline', act: () => this.#downloadPdf() },
      {
        text: 'Email to client',
        icon: 'mail-outline',
        isShown: isBusiness && !invoice.is_sent_mail,
        act: this.send,
      },
      {
        text: 'Remove Invoice',
        icon: 'trash-outline',
        isShown: isBusiness,
        isDanger: true,
        act: () => this.#remove(),
      },
    ]);
  }

  /** Loads the latest version first, so that changes made in another window aren't undone. */
  async #loadLatest(): Promise<InvoiceModel> {
    // `#latest` puts the new row in `record` through its `show`, so the record must be read after
    // this wait and not before.
    await this.#loader.duringVisit(() => this.#latest.load());
    return this.record();
  }

  async #assignPayment(): Promise<void> {
    const invoice = await this.#loadLatest();
    // Checked again on the loaded version, because a payment may have been added elsewhere since
    // the menu was opened.
    if (invoice.remainTotal <= 0) {
      this.#toast.info(
        invoice.on_its_way
          ? 'A payment for this invoice is already on its way'
          : 'This invoice has already been paid',
      );
      // Nothing was assigned here, but the loaded version may differ from the one on screen and in
      // the list, so it is treated as a change.
      return this.#showChange();
    }
    const inputs = { invoice, client: this.client() };
    if (await this.#modal.openModal(InvoiceAssignPaymentModal, inputs)) this.#showChange();
  }

  async #edit(): Promise<void> {
    const inputs = { _invoice: await this.#loadLatest(), client: this.client() };
    const saved = await this.#modal.openModal(AddInvoiceModal, inputs);
    // The invoice as saved is shown at once while the reload runs. If the editor returns none,
    // `#showChange` keeps the current record.
    if (saved) this.#showChange(saved.invoice);
  }

  async #downloadPdf(): Promise<void> {
    const file = await this.#loader.duringVisit(() =>
      lastValueFrom(this.#invoices.getInvoicePdf(this.#id())),
    );
    const { file_name } = file;
    // The file comes with one name, which fills both name fields of the document.
    const pdf = new SharedDocumentModel({ ...file, fullName: file_name, public_filename: file_name });
    await this.#download.download(pdf, true);
  }

  protected readonly send = async (): Promise<void> => {
    // May be undefined. A refusal then gets the general message, as nothing is known about the
    // client's address.
    const client = this.client();
    const sent = await this.#writes.runWrite({
      ask: {
        header: 'Email confirmation',
        message: 'Are you sure you want to email this invoice to the client?',
      },
      send: () => this.#invoices.sendEmail(this.#id()),
      sends: `email with invoice #${this.#id()}`,
      rule: isSent,
      ok: 'Invoice email sent',
      refused:
        client && !hasMail(client)
          ? 'No email address has been set for this client'
          : 'Unable to email invoice',
    });
    if (!sent) return;
    const email_status = mailIn(sent)['status'];
    // The sent state is taken from the reply, so the opener gets an up-to-date invoice without
    // another request.
    const invoice = new InvoiceModel({ ...this.record(), is_sent_mail: true, email_status });
    await this.#close(InvoiceModel.EMAIL_ACTION, invoice);
  };

  /**
   * Completes the sentence that begins with the client's name and "will then". A sum of 25 gives
   * "owe" with the price, -25 gives "have" with the price "in credit", and 0 gives "owe nothing".
   * `Math.abs` keeps the minus sign out of the price.
   */
  #owing(sum: number): string {
    if (!sum) return 'owe nothing';
    const price = this.#price.transform(Math.abs(sum));
    return sum > 0 ? `owe ${price}` : `have ${price} in credit`;
  }

  async #remove(): Promise<void> {
    // Loaded first, so that the question quotes the current balance. If `owing_without` is
    // undefined, the question leaves the balance out, whereas 0 is a real balance and reads "owe
    // nothing".
    const { client_name, owing_without } = await this.#loadLatest();
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove Invoice',
        message:
          'Are you sure you want to remove this invoice?' +
          (owing_without === undefined
            ? ''
            : markup`<br/>${client_name} will then ${this.#owing(owing_without)}.`),
      },
      send: () => this.#invoices.delete(this.#id()),
      ok: 'Invoice removed',
      refused: 'Unable to remove invoice',
    });
    if (removed) await this.#close(InvoiceModel.DELETE_ACTION);
  }
}
