/*
 * Fills the shared list of billable items with a client's memberships. The base class loads the
 * records through `read` and turns each into a row through `show`.
 */
import { Component } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { InvoiceConstants } from '../invoice.constants';
import { BILLABLE, BillableTab, fact } from './billable-tab';

/** The charged periods of a client's memberships. */
@Component({
  selector: 'app-membership-tab',
  imports: [BILLABLE],
  templateUrl: './billable-tab.html',
  styleUrl: './billable-tab.css',
})
export class MembershipTab extends BillableTab {
  protected readonly notice = 'No memberships found';
  protected override readonly activeOptions = InvoiceConstants.OPTIONS_ACTIVE_FILTER;
  /**
   * Called as a member of this tab, so the function can't rely on `this` being the service.
   */
  protected readonly read = this.invoices.getClientInvoiceMemberships;

  protected show({ membership_name, sessions, classes, paid_period, cost }: ServerRecord) {
    return {
      title: String(membership_name),
      amount: String(cost),
      facts: [fact('Session', sessions), fact('Class', classes), String(paid_period)],
    };
  }
}
