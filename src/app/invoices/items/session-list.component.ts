/*
 * Adds a filter by date and order to the shared list of billable items. `#filter` holds the last
 * choice from the modal, and `query` turns it into request fields. The base class's list depends
 * on `query`, so a new filter also reaches the list.
 */
import { Component, inject, signal } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { ModalService } from '@core/feedback/modal.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { BILLABLE, BillableTab, fact } from './billable-tab';
import { FilterSessionModal } from './filter-session-modal.component';
import { NO_FILTER, activeFilterCount, toRequest } from './session-filter';

/** The sessions and classes that a client has booked. */
@Component({
  selector: 'app-session-list',
  imports: [BILLABLE],
  templateUrl: './billable-tab.html',
  styleUrl: './billable-tab.css',
})
export class SessionList extends BillableTab {
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);

  protected readonly notice = 'No session/class found';
  protected readonly read = this.invoices.getClientInvoiceEvents;
  readonly #filter = signal(NO_FILTER);

  protected override query(): ServerRecord {
    // Replaces the base query instead of extending it, so `active_filter` isn't sent; this tab has
    // no active options either.
    return { invoiced_filter: this.invoiced(), ...toRequest(this.#filter()) };
  }

  protected override filterCount(): number {
    return activeFilterCount(this.#filter());
  }

  protected override async changeFilter(): Promise<void> {
    const filter = await this.#modal.openModal(FilterSessionModal, { selected: this.#filter() });
    // Closing without a result keeps the current filter. `NO_FILTER` is an object and therefore
    // passes this check, which is how clearing works.
    if (filter) this.#filter.set(filter);
  }

  protected show({ date, time, category, location, clients, covered_by, cost }: ServerRecord) {
    const facts = { Category: category, Location: location, Client: clients, 'Covered by': covered_by };
    return {
      title: `${String(date)} ${String(time)}`,
      amount: this.#price.transform(cost as string),
      // Small businesses have no categories and locations.
      facts: Object.entries(facts).flatMap(([name, value]) => (value ? fact(name, value) : [])),
    };
  }
}
