/*
 * Lists client balances and opens a client's payment history from a row. Each balance passes
 * through `withClient` on loading, so the rows, the search text and the modal can rely on a client
 * being there. Entering the page starts the list, and a change made in the modal reloads it.
 */
import { Component, computed, inject } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { FinancesService } from '../finances.service';
import { BalanceItemComponent } from './balance-item.component';
import { type ClientBalance, withClient } from './client-balance';
import { PaymentHistoryModal } from './payment-history-modal.component';

/** The balances of all clients. */
@Component({
  selector: 'app-finances-blanaces-page',
  imports: [BalanceItemComponent, ListFrameComponent, PageHeaderComponent, SearchBarComponent],
  template: `
    <app-page-header title="Balances">
      @if (showSearchBar()) {
        <app-search-bar slot="below" [(text)]="list.text" />
      }
    </app-page-header>
    <app-list-frame
      [list]="list"
      picture="assets/icon/client_transactions_empty.svg"
      text="No client balances to display"
    >
      @for (balance of list.rows(); track balance.client_id) {
        <app-balance-item-component [balance]="balance" (open)="open(balance)" />
      }
    </app-list-frame>
  `,
})
export default class FinanceBalancesPage extends BasePage {
  readonly #finances = inject(FinancesService);
  readonly #modal = inject(ModalService);

  readonly #filters = this.#finances.getFilterData();
  /**
   * The search bar stays hidden as long as the filter data has no entry for balances, and appears
   * once an entry allows it.
   */
  protected readonly showSearchBar = computed(() => this.#filters()['balances']?.showSearchBar ?? false);
  /**
   * `load` ignores the requested page and search text, as `getBalances` takes neither. The list
   * gets its searchable text from `textOf` instead.
   */
  protected readonly list = new PagedList<ClientBalance>({
    load: async () => (await this.#finances.getBalances()).map(withClient),
    // The same fields as in the search for clients.
    textOf: ({ client }) => [client.shownName, client.email].join('\0'),
    // The same key by which the template tracks its rows. It is present even where the client is a
    // placeholder.
    idOf: ({ client_id }) => client_id,
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  protected async open({ client }: ClientBalance): Promise<void> {
    // The modal gives `true` only after a change, so just looking at the history causes no reload.
    if (await this.#modal.openModal(PaymentHistoryModal, { client })) await this.list.reload();
  }
}
