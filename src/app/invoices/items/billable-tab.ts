import { Directive, type OnInit, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormsModule } from '@angular/forms';
import { type Observable, map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { toBoolean } from '@core/records/base-model-helpers';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { InvoiceConstants, type InvoiceOption } from '../invoice.constants';
import { INVOICES_STEP, InvoiceService } from '../invoice.service';

/** A row with a client's booking or purchase that can be invoiced. */
export interface BillableRow {
  readonly id: string;
  readonly title: string;
  /** Formatted, with the currency. */
  readonly amount: string;
  readonly facts: readonly string[];
}

// The compiler imports the items of `BILLABLE` from this file, so they have to be exported here, too.
export { FilterButtonComponent, FormsModule, IonIcon, ListFrameComponent, PlainDirective };

/** The imports of the shared template. */
export const BILLABLE = [
  FilterButtonComponent,
  FormsModule,
  IonIcon,
  ListFrameComponent,
  PlainDirective,
] as const;

/**
 * A list of items that a client can be billed for. Each subclass defines the request and the content of its
 * rows. Rows stay selected while another tab or a filter hides them.
 */
@Directive()
export abstract class BillableTab implements OnInit {
  protected readonly invoices = inject(InvoiceService);

  readonly client = input.required<ClientModel>();
  /** The ids of all selected items, including those already on the invoice. */
  readonly selectItems = model.required<ReadonlySet<string>>();

  /** Shown if the list is empty. */
  protected abstract readonly notice: string;
  protected abstract read(query: ServerRecord): Observable<readonly ServerRecord[]>;
  protected abstract show(row: ServerRecord): Omit<BillableRow, 'id'>;

  protected readonly invoicedOptions = InvoiceConstants.OPTIONS_INVOICE_FILTER;
  /** Only for items that can end. */
  protected readonly activeOptions: readonly InvoiceOption[] = [];
  protected readonly invoiced = signal('notyet');
  protected readonly active = signal('active');

  protected readonly list = new PagedList<BillableRow>({
    load: ({ offset }) =>
      this.read({ cid: this.client().id, offset, ...this.query() }).pipe(
        map((rows) => rows.map((row) => this.#toRow(row))),
      ),
    dependsOn: () => this.query(),
    pageSize: INVOICES_STEP,
  });

  ngOnInit(): void {
    void this.list.enter();
  }

  /** The filters in the request. */
  protected query(): ServerRecord {
    return { invoiced_filter: this.invoiced(), active_filter: this.active() };
  }

  /** The number of active filters shown on the filter button. Null for no button. */
  protected filterCount(): number | null {
    return null;
  }

  protected changeFilter(): void {
    return undefined;
  }

  protected toggle(id: string): void {
    this.selectItems.update((ids) => {
      const next = new Set(ids);
      if (!next.delete(id)) next.add(id);
      return next;
    });
  }

  #toRow(row: ServerRecord): BillableRow {
    const { title, amount, facts } = this.show(row);
    const number = row['invoiced'];
    return {
      id: String(row['id']),
      title,
      amount,
      facts: [
        ...facts,
        ...(number ? [`Invoice #${String(number)}`] : []),
        ...(toBoolean(row['is_paid']) ? ['Already paid'] : []),
      ],
    };
  }
}

/** A value with its name: "Category: Yoga" */
export const fact = (name: string, value: unknown): string => `${name}: ${String(value ?? '')}`;
