/*
 * Shows the finance menu below a row of tabs and a filter button. `activeTab` decides what the
 * button does: on Balances it switches the search bar, on the other tabs it opens the client
 * filter. The filters are read from the service's signal and written with `setFilterData`, so they
 * outlive this component and the count follows each change.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ModalService } from '@core/feedback/modal.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { financeEntries } from '../finances-menu/finance-entries';
import { FinancesService } from '../finances.service';
import { FinancesFilterModal } from './finances-filter-modal.component';

const BALANCES_TAB = 'balances';
const FINANCES_TABS = [
  { key: BALANCES_TAB, title: 'Balances' },
  { key: 'transactions', title: 'Transactions' },
  { key: 'invoices', title: 'Invoices' },
] as const;

/** Sets the filters of the finance pages, and links to them. */
@Component({
  selector: 'app-finances',
  imports: [FilterButtonComponent, IonContent, MenuListComponent, PageHeaderComponent, SegmentComponent],
  template: `
    <app-page-header title="Finances">
      <app-filter-button slot="end" [count]="filterCount()" (click)="filter()" />
      <app-segment slot="below" [options]="tabs" [chosen]="activeTab()" (pick)="open($event)" />
    </app-page-header>
    <ion-content><app-menu-list [entries]="entries" /></ion-content>
  `,
})
export default class FinancesPage {
  readonly #finances = inject(FinancesService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);

  protected readonly tabs = FINANCES_TABS;
  protected readonly entries = financeEntries();
  /** The page opened last. */
  protected readonly activeTab = signal<string>(BALANCES_TAB);
  readonly #filters = this.#finances.getFilterData();
  /**
   * Balances has a search bar instead of a client selection, so its count stays 0. A tab without a
   * filter also gives 0, and one with three selected clients gives 3.
   */
  protected readonly filterCount = computed(() => {
    const tab = this.activeTab();
    return tab === BALANCES_TAB ? 0 : (this.#filters()[tab]?.selectedClientIds?.length ?? 0);
  });

  protected open(tab: string): void {
    this.activeTab.set(tab);
    void this.#nav.navigateForward(`/finances/${tab}`);
  }

  protected async filter(): Promise<void> {
    // Read before the modal opens, so that the result is stored for the tab it was opened for,
    // even if `activeTab` changes in the meantime.
    const tab = this.activeTab();
    if (tab === BALANCES_TAB) {
      // The session starts with the bar shown, so the first press hides it. A missing filter
      // counts as hidden.
      const showSearchBar = !this.#filters()[tab]?.showSearchBar;
      this.#finances.setFilterData(tab, { showSearchBar });
    } else {
      const { selectedClientIds } = this.#filters()[tab] ?? {};
      const filter = await this.#modal.openModal(FinancesFilterModal, { selectedClientIds });
      // A modal closed without a result leaves the filter alone. Otherwise the tab's whole filter
      // is replaced, not merged.
      if (filter) this.#finances.setFilterData(tab, filter);
    }
  }
}
