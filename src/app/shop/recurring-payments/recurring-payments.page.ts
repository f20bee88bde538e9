/*
 * Connects the recurring payments service to the list component and passes on the page's entry.
 * The list gets `load` as an input and calls it with an offset for each page of rows, while
 * `ngOnEnter` tells it when to start. The page keeps no rows itself.
 */
import { Component, inject, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import type { SentRecurringPayment } from '@app/finances/recurring/recurring-payment';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';
import { toFinances } from '../to-finances';
import { RecurringPaymentList } from './recurring-payment-list.component';

@Component({
  selector: 'app-recurring-payments-page',
  imports: [PageHeaderComponent, RecurringPaymentList],
  template: `
    <app-page-header title="Recurring Payments" [back]="back" />
    <app-recurring-payment-list [dataloader]="load" />
  `,
})
export default class RecurringPaymentsPage extends BasePage {
  readonly #payments = inject(RecurringPaymentService);

  protected readonly back = toFinances();
  protected readonly list = viewChild.required(RecurringPaymentList);
  /**
   * An arrow function, as the list component calls it detached from this page. A failed request
   * rejects, and the list has to handle that.
   */
  protected readonly load = async (offset: number) =>
    rowsOf<SentRecurringPayment>(await lastValueFrom(this.#payments.getRecurringPayments(null, offset)));

  async ngOnEnter(): Promise<void> {
    // `viewChild.required` throws if it is read before the view exists, so the list is fetched
    // here and not in the constructor.
    await this.list().enter();
  }
}
