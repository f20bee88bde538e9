import { Component, inject, input } from '@angular/core';
import { PageBrowser } from '@core/device/page-browser';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PayChoice, PayChoiceComponent } from '../pay-choice/pay-choice.component';

/** Asks whether to pay an amount with the stored payment method or with PayPal. */
@Component({
  selector: 'app-paynow-online-methods-popover',
  imports: [PayChoiceComponent],
  template: `<app-pay-choice [method]="method()" (choose)="choose($event)" />`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaynowOnlineMethodsPopover {
  readonly #browser = inject(PageBrowser);
  readonly handle = injectModal<PayChoice>();
  readonly method = input('');

  constructor() {
    closeWithPage(this.handle);
  }

  /** Open PayPal's window before closing the dialog: browsers may never finish closing it once they change the page. */
  protected choose(method: PayChoice): void {
    if (method === 'paypal') this.#browser.prepare();
    void this.handle.dismiss(method);
  }
}
