/*
 * Lists the transactions of the business, narrowed by a search text and by chosen clients. The
 * search bar writes to the list's own `text`, while the chosen clients are kept in a signal that
 * the list depends on. Both reach the service through the list's `load`, and both decide whether
 * an empty list says that nothing was found or that nothing exists yet.
 */
import { Component, inject, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { personOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { FinancesService } from '../finances.service';
import type { TransactionModel } from '../transaction.model';
import { TransactionListComponent } from './transaction-list.component';

addIcons({ personOutline });

/** All charges and payments of the business. */
@Component({
  selector: 'app-transactions-page',
  imports: [IonIcon, PageHeaderComponent, SearchBarComponent, TransactionListComponent],
  template: `
    <app-page-header title="Transactions">
      <button
        slot="end"
        type="button"
        class="bar-button"
        [attr.aria-label]="'Clients' + (clientIds().length ? ', ' + clientIds().length + ' selected' : '')"
        (click)="chooseClients()"
      >
        <ion-icon name="person-outline" />
        @if (clientIds().length) {
          <span class="count" aria-hidden="true">{{ clientIds().length }}</span>
        }
      </button>
      <app-search-bar slot="below" placeholder="Search description" [pause]="500" [(text)]="list.text" />
    </app-page-header>
    <app-transaction-list
      [list]="list"
      [text]="list.text() || clientIds().length ? 'No transactions found' : 'No transactions yet'"
    />
  `,
})
export default class FinanceTransactionPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #finances = inject(FinancesService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly #filters = this.#finances.getFilterData();
  /**
   * Starts with the clients in the stored filters and can be overwritten here. The choice made on
   * this page isn't written back, and a later change of the stored filters replaces it.
   */
  protected readonly clientIds = linkedSignal(() => this.#filters()['transactions']?.selectedClientIds ?? []);
  protected readonly list = new PagedList<TransactionModel>({
    load: ({ page, text }) => {
      const ids = this.clientIds();
      // With no client chosen this is `false`, and spreading it adds no field. The request then
      // has no client filter, rather than one with an empty list.
      const clients = ids.length > 0 && { transaction_client_id: ids };
      return this.#finances.getTransactions({ page, search: text, ...clients });
    },
    // Choosing other clients changes what the list contains, so the pages loaded before no longer
    // apply.
    dependsOn: () => this.clientIds(),
    idOf: ({ key }) => key,
    pageSize: 20,
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async chooseClients(): Promise<void> {
    // The clients are needed before the dialog opens, as it receives them as an input.
    const clients = await this.#loader.duringVisit(() => this.#clients.getAll());
    const selectedIds = this.clientIds();
    const choice = await this.#modal.openModal(ClientSelectionComponent, { clients, selectedIds });
    // Closing the dialog without a change leaves the signal alone, so the list isn't affected. A
    // change without ids clears the filter.
    if (choice?.isChanges) this.clientIds.set(choice.selectedIds ?? []);
  }
}
