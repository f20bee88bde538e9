/*
 * Shows one client's invoice history in the shared list, which is rendered only while the client
 * has an id.
 */
import { Component, inject, viewChild } from '@angular/core';
import { ClientPage } from '@core/page/client-page';
import { type InvoiceQuery, InvoiceService } from '../invoice.service';
import { InvoiceList } from './invoice-list.component';

/** The open client's invoices. */
@Component({
  selector: 'app-invoices',
  imports: [InvoiceList],
  template: `
    @if (client().id) {
      <app-invoice-list [dataloader]="search" [client]="client()" />
    }
  `,
})
export default class ClientsInvoicesPage extends ClientPage {
  readonly #invoices = inject(InvoiceService);
  protected readonly search = (query: InvoiceQuery) => this.#invoices.getClientInvoiceHistory(query);
  protected readonly list = viewChild(InvoiceList);

  protected onClientEnter(): void {
    // The list may not exist yet when the page is entered. It then loads by itself as soon as it
    // is created.
    void this.list()?.loadData();
  }
}
