/*
 * Fills the shared list with a client's products, keeping the base class's empty list of active
 * options.
 */
import { Component } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { BILLABLE, BillableTab } from './billable-tab';

/** The products that a client has bought. */
@Component({
  selector: 'app-product-tab',
  imports: [BILLABLE],
  templateUrl: './billable-tab.html',
  styleUrl: './billable-tab.css',
})
export class ProductTab extends BillableTab {
  protected readonly notice = 'No products found';
  protected readonly read = this.invoices.getClientInvoiceProducts;

  /**
   * An empty description gives no fact at all instead of a blank one.
   */
  protected show({ name, description, price }: ServerRecord) {
    return { title: String(name), amount: String(price), facts: description ? [String(description)] : [] };
  }
}
