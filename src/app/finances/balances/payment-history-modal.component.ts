/*
 * Shows a client's transactions as a paged list, with totals from the client's report above it.
 * The two load separately, but each load of the first page also renews the totals. An update in
 * the list sets `#isChanged`, which `leave` turns into the result that tells the opener whether to
 * reload.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { Figures } from '@core/data/figures';
import { PagedList } from '@core/data/paged-list';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { ClientReport } from '../client-report';
import { ClientReportService } from '../client-report.service';
import { FinancesService } from '../finances.service';
import { reportTiles } from '../money-tiles';
import { MoneyTilesComponent } from '../money-tiles.component';
import { TransactionListComponent } from '../transaction-list/transaction-list.component';
import type { TransactionModel } from '../transaction.model';

/** A client's charges and payments. Closes with `true` if any were changed. */
@Component({
  selector: 'app-payment-history-modal',
  imports: [ModalFrameComponent, MoneyTilesComponent, RetryComponent, TransactionListComponent],
  template: `
    <app-modal-frame
      [title]="client().shownName"
      subtitle="Transaction history"
      [isBare]="true"
      [back]="leave"
    >
      <app-transaction-list
        ngProjectAs="app-list-frame"
        [list]="list"
        [client]="client()"
        (update)="reload()"
      >
        <app-retry slot="above" [lists]="[figures]" />
        <app-money-tiles slot="above" [tiles]="tiles()" />
      </app-transaction-list>
    </app-modal-frame>
  `,
})
export class PaymentHistoryModal implements OnInit {
  readonly #finances = inject(FinancesService);
  readonly #reports = inject(ClientReportService);

  readonly handle = injectModal<true | undefined>();
  readonly client = input.required<ClientModel>();

  readonly #isChanged = signal(false);
  /**
   * Starts as an empty report, so the tiles can be computed before the totals arrive.
   */
  readonly #summary = signal<ClientReport>({});
  protected readonly tiles = computed(() => reportTiles(this.#summary()));
  readonly #time = signal(0);
  /**
   * The client is read inside the functions, not here, since a required input has no value yet
   * while the fields are being set up.
   */
  protected readonly figures = new Figures({
    name: 'totals',
    // Hands over the signal itself, not its value. It belongs to this modal, so each opening
    // starts from 0.
    time: () => this.#time,
    read: () => this.#reports.read(this.client().id),
    show: (report) => this.#summary.set(report),
  });
  protected readonly list = new PagedList<TransactionModel>({
    load: ({ page }) => {
      // Further pages leave the totals alone. The call is not awaited, so a slow report does not
      // hold up the transactions.
      if (page === 1) void this.figures.load();
      return this.#finances.getTransactions({ page, transaction_client_id: [this.client().id] });
    },
    idOf: ({ key }) => key,
    pageSize: 20,
  });

  /**
   * Turns false into undefined, as the handle accepts only `true` or nothing. Being an arrow
   * function, it keeps `this` when the frame calls it.
   */
  protected readonly leave = () => this.handle.dismiss(this.#isChanged() || undefined);

  ngOnInit(): void {
    // The first moment at which the client is known, which `load` needs for its request.
    void this.list.enter();
  }

  protected reload(): void {
    // Never set back, so one change is enough for the modal to close with `true`, whatever
    // follows. Only the totals are loaded again here, not the rows.
    this.#isChanged.set(true);
    void this.figures.load();
  }
}
