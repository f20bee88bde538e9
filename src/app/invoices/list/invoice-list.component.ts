/*
 * Loads, searches and shows invoices in pages, and updates the rows after a modal has changed
 * something. Requests go from `PagedList` through the page's `dataloader`, and each record in the
 * reply becomes an `InvoiceModel`. `open` and `add` wait for their modal and use its result to
 * decide whether to replace a row, reload or do nothing. `#requestedClients` is the one source for
 * the clients, read both for the query and as the list's dependency.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { addDays } from 'date-fns';
import { type Observable, map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { now } from '@core/records/clock';
import { toDateTime } from '@core/records/days';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { type InvoiceChange, InvoiceDetailsComponent } from '../details/invoice-details.component';
import { AddInvoiceModal } from '../editor/add-invoice-modal.component';
import { InvoiceModel } from '../invoice.model';
import { INVOICES_STEP, type InvoiceQuery } from '../invoice.service';
import { InvoiceItemComponent } from './invoice-item.component';
import { numberIn } from './invoice-search';

/**
 * A list of invoices and their actions, for businesses and clients. The page provides the function that loads
 * the rows, and calls `loadData` each time it is opened.
 */
@Component({
  selector: 'app-invoice-list',
  imports: [InvoiceItemComponent, ListFrameComponent, SearchBarComponent],
  template: `
    <div class="tab-strip">
      <app-search-bar placeholder="Search invoice number" [pause]="500" [(text)]="list.text" />
    </div>
    <app-list-frame
      [list]="list"
      skeleton="three-lines"
      picture="assets/img/client_invoices_empty.svg"
      [text]="list.text() || clientIds().length ? 'No invoices found' : 'No invoices created'"
      moreText="Loading more invoices..."
      [action]="viewonly() ? '' : 'New invoice'"
      (add)="add()"
    >
      @for (invoice of list.rows(); track invoice.id) {
        <app-invoice-item [invoice]="invoice" [isClientApp]="isClientApp" (open)="open(invoice)" />
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class InvoiceList implements OnInit {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly dataloader = input.required<(query: InvoiceQuery) => Observable<readonly object[]>>();
  /** The client whose invoices these are. New ones are for the same client. */
  readonly client = input<ClientModel | null>(null);
  /** Show only these clients' invoices. Empty for all clients. */
  readonly clientIds = input<readonly string[]>([]);
  readonly viewonly = input(false);

  /**
   * A client with an id takes precedence over `clientIds`. An empty result means no restriction.
   */
  readonly #requestedClients = computed(() => {
    const id = this.client()?.id;
    return id ? [id] : this.clientIds();
  });
  protected readonly list = new PagedList<InvoiceModel>({
    load: ({ offset, text }) => {
      const [clients, iid] = [this.#requestedClients(), numberIn(text)];
      // Spreading a falsy value adds no field, so unused filters are left out of the query. Client
      // 7 without a number in the search text gives only `offset` and `clients`; no client either
      // gives only `offset`.
      const query = { offset, ...(clients.length && { clients }), ...(iid && { iid }) };
      return this.dataloader()(query).pipe(map((rows) => rows.map((row) => new InvoiceModel(row))));
    },
    dependsOn: () => this.#requestedClients(),
    isQuiet: true,
    pageSize: INVOICES_STEP,
  });

  ngOnInit(): void {
    // The page may be entered before this list exists, in which case its call to `loadData` is
    // skipped. The list therefore also loads itself.
    void this.loadData();
  }

  loadData(): Promise<void> {
    return this.list.enter();
  }

  protected async open(invoice: InvoiceModel): Promise<void> {
    const { isClientApp } = this;
    // In the client app, the details open without a client, so none is looked up.
    const client = isClientApp ? undefined : await this.#clientOf(invoice);
    const change = await this.#modal.openModal(InvoiceDetailsComponent, { invoice, client, isClientApp });
    if (change) await this.#updateList(change);
  }

  /** Undefined if the client was removed or isn't visible to the user. The details can open without one. */
  async #clientOf({ client_id }: InvoiceModel): Promise<ClientModel | undefined> {
    const own = this.client();
    // Saves a request if the page already has the invoice's client. The ids also match if both are
    // undefined, and `own` can be null then, hence the `?? undefined`.
    if (own?.id === client_id) return own ?? undefined;
    return this.#loader.duringVisit(() => this.#clients.getByIdAsync(client_id).catch(() => undefined));
  }

  async #updateList({ action, invoice }: InvoiceChange): Promise<void> {
    // An email affects only this invoice, so replacing its row is enough and the list needn't be
    // reloaded.
    if (action === InvoiceModel.EMAIL_ACTION) {
      this.list.replaceRow(invoice);
      return;
    }
    // Drops the row before reloading, so that the deleted invoice isn't shown while the request is
    // running.
    if (action === InvoiceModel.DELETE_ACTION) this.list.dropRow(invoice);
    // Other invoices may have the same payment or item, so their amounts can change too.
    await this.list.reload();
  }

  protected async add(): Promise<void> {
    const client = this.client() ?? undefined;
    // A draft with the defaults for a new invoice, due one day from now.
    const _invoice = new InvoiceModel({
      date: toDateTime(),
      due_date: toDateTime(addDays(now(), 1)),
      tax_deduct_type: InvoiceModel.TAX_DEDUCT_TYPE_INCLUSIVE,
    });
    // The client can only be chosen in the modal if the list doesn't belong to one.
    const inputs = { _invoice, client, allowSelectClient: !client };
    // Reloads only if the modal returns a result, so cancelling leaves the rows as they are.
    if (await this.#modal.openModal(AddInvoiceModal, inputs)) await this.list.reload();
  }
}
