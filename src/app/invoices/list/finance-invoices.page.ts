/*
 * Connects the shared invoice list to the service's history search and to the finance filter. The
 * selected clients are passed on as a signal value, so a change of the filter reaches the list
 * without a call from here.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { FinancesService } from '@app/finances/finances.service';
import { InvoiceService } from '../invoice.service';
import { InvoiceList } from './invoice-list.component';

/** All invoices of the business, or those of the clients selected in the finance filter. */
@Component({
  selector: 'app-invoices-page',
  imports: [InvoiceList, PageHeaderComponent],
  template: `
    <app-page-header title="Invoices" />
    <app-invoice-list [dataloader]="search" [clientIds]="clientIds()" />
  `,
})
export default class FinanceInvoicesPage extends BasePage {
  readonly #filters = inject(FinancesService).getFilterData();
  protected readonly search = inject(InvoiceService).searchHistory;
  /**
   * An empty array stands for all clients, so a missing `invoices` filter doesn't restrict the
   * list.
   */
  protected readonly clientIds = computed(() => this.#filters()['invoices']?.selectedClientIds ?? []);
  protected readonly list = viewChild(InvoiceList);

  ngOnEnter(): void {
    void this.list()?.loadData();
  }
}
