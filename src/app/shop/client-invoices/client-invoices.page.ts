/*
 * Shows the signed-in client's invoices in a list opened with `viewonly`. The page gives the list
 * a loader function and a client that carries just the user's id, and asks it to load its data on
 * every `ngOnEnter`.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { type InvoiceQuery, InvoiceService } from '@app/invoices/invoice.service';
import { InvoiceList } from '@app/invoices/list/invoice-list.component';
import { toFinances } from '../to-finances';

/** The signed-in client's invoices. */
@Component({
  selector: 'app-client-invoices-page',
  imports: [InvoiceList, PageHeaderComponent],
  template: `
    <app-page-header title="Invoices" [back]="back" />
    <app-invoice-list [viewonly]="true" [client]="client()" [dataloader]="load" />
  `,
})
export default class ClientInvoicesPage extends BasePage {
  readonly #invoices = inject(InvoiceService);
  readonly #user = inject(StateService).globalState.user;

  protected readonly back = toFinances();
  protected readonly client = computed(() => new ClientModel({ id: this.#user().id }));
  /**
   * An arrow property keeps `this` bound to the page when the list component calls it as a plain
   * function.
   */
  protected readonly load = (query: InvoiceQuery) => this.#invoices.getClientInvoices(query);
  protected readonly list = viewChild(InvoiceList);

  ngOnEnter(): void {
    // The view query is undefined until the child exists, so an earlier call does nothing instead
    // of throwing.
    void this.list()?.loadData();
  }
}
