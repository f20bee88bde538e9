/*
 * Fills the shared list of billable items with a client's packages, and offers the same active
 * filter options as the membership tab.
 */
import { Component } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { InvoiceConstants } from '../invoice.constants';
import { BILLABLE, BillableTab, fact } from './billable-tab';

/** The packages that a client has bought. */
@Component({
  selector: 'app-package-tab',
  imports: [BILLABLE],
  templateUrl: './billable-tab.html',
  styleUrl: './billable-tab.css',
})
export class PackageTab extends BillableTab {
  protected readonly notice = 'No packages found';
  protected override readonly activeOptions = InvoiceConstants.OPTIONS_ACTIVE_FILTER;
  protected readonly read = this.invoices.getClientInvoicePackages;

  /**
   * `cost` is shown as it arrives, unlike in the session list, which formats it with the price
   * pipe.
   */
  protected show({ package_name, sessions, classes, cost }: ServerRecord) {
    return {
      title: String(package_name),
      amount: String(cost),
      facts: [fact('Session', sessions), fact('Class', classes)],
    };
  }
}
