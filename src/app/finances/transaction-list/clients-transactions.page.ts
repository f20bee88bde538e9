/*
 * Shows one client's transactions in a paged list, with tiles of totals above it. Entering the
 * page starts the list, and loading its first page also starts the report, without waiting for it.
 * The tiles are computed from the client's shared summary state, not from what `report` returns. A
 * change made in the list reloads the totals alone.
 */
import { Component, computed, inject } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { PagedList } from '@core/data/paged-list';
import { ClientPage } from '@core/page/client-page';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { clientSummary } from '../finances.state';
import { ClientReportService } from '../client-report.service';
import { FinancesService } from '../finances.service';
import { reportTiles } from '../money-tiles';
import { MoneyTilesComponent } from '../money-tiles.component';
import type { TransactionModel } from '../transaction.model';
import { TransactionListComponent } from './transaction-list.component';

/** The open client's charges and payments, with their totals at the top. */
@Component({
  selector: 'app-clients-transactions',
  imports: [MoneyTilesComponent, RetryComponent, TransactionListComponent],
  template: `
    <app-transaction-list [list]="list" [client]="client()" (update)="reloadTotals()">
      <app-retry slot="above" [lists]="[report]" />
      <app-money-tiles slot="above" [tiles]="tiles()" />
    </app-transaction-list>
  `,
})
export default class ClientsTransactionsPage extends ClientPage {
  readonly #finances = inject(FinancesService);
  readonly #reports = inject(ClientReportService);

  /** Loaded separately, so that the list shows without waiting for the totals, even if they fail to load. */
  protected readonly report = new OneRecord('totals', () => this.#reports.load(this.client().id));
  protected readonly tiles = computed(() => reportTiles(this.state.of(clientSummary).report()));
  protected readonly list = new PagedList<TransactionModel>({
    load: ({ page }) => {
      // Later pages don't change the totals, so they are fetched just with the first one.
      if (page === 1) void this.report.load();
      return this.#finances.getTransactions({ page, transaction_client_id: [this.client().id] });
    },
    // The list belongs to one client, so its content has to follow the id.
    dependsOn: () => this.client().id,
    idOf: ({ key }) => key,
    pageSize: 20,
  });

  protected onClientEnter(): Promise<void> {
    return this.list.enter();
  }

  protected reloadTotals(): void {
    // Other views that depend on money are flagged as well, since this page refreshes just its own
    // totals.
    this.state.markMoneyChanged();
    void this.report.load();
  }
}
