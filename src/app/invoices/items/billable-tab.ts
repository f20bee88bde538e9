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

/** What of a client's bookings and purchases can stand on an invoice, as the list shows it. */
export interface BillableRow {
  readonly id: string;
  readonly title: string;
  /** As people read it: with its currency. */
  readonly amount: string;
  readonly facts: readonly string[];
}

// The compiler takes each part from here, where it found the list.
export { FilterButtonComponent, FormsModule, IonIcon, ListFrameComponent, PlainDirective };

/** What the lists' common template is made of. */
export const BILLABLE = [
  FilterButtonComponent,
  FormsModule,
  IonIcon,
  ListFrameComponent,
  PlainDirective,
] as const;

/**
 * A list of what a client can be billed for. Each kind says what it asks the service, and what its rows show. Rows stay
 * chosen that another tab or a filter hides.
 */
@Directive()
export abstract class BillableTab implements OnInit {
  protected readonly invoices = inject(InvoiceService);

  readonly client = input.required<ClientModel>();
  /** The ids of what is chosen, or stands on the invoice already. */
  readonly selectItems = model.required<ReadonlySet<string>>();

  /** What shows when there are none. */
  protected abstract readonly notice: string;
  protected abstract read(query: ServerRecord): Observable<readonly ServerRecord[]>;
  protected abstract show(row: ServerRecord): Omit<BillableRow, 'id'>;

  protected readonly invoicedOptions = InvoiceConstants.OPTIONS_INVOICE_FILTER;
  /** For what can be over. */
  protected readonly activeOptions: readonly InvoiceOption[] = [];
  protected readonly invoiced = signal('notyet');
  protected readonly active = signal('active');

  protected readonly list = new PagedList<BillableRow>({
    load: ({ offset }) =>
      this.read({ cid: this.client().id, offset, ...this.question() }).pipe(
        map((rows) => rows.map((row) => this.#toRow(row))),
      ),
    about: () => this.question(),
    pageSize: INVOICES_STEP,
  });

  ngOnInit(): void {
    void this.list.enter();
  }

  /** Which rows are asked for. */
  protected question(): ServerRecord {
    return { invoiced_filter: this.invoiced(), active_filter: this.active() };
  }

  /** How many filters are set behind the button; there is none without a number. */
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
        ...(toBoolean(row['is_paid']) ? ['Paid already'] : []),
      ],
    };
  }
}

/** A value as the list shows it, behind its name. */
export const fact = (name: string, value: unknown): string => `${name}: ${String(value ?? '')}`;
