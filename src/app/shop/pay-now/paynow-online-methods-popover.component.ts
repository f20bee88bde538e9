import { Component, inject, input } from '@angular/core';
import { PageBrowser } from '@core/device/page-browser';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PayChoice, PayChoiceComponent } from '../pay-choice/pay-choice.component';

/** Asks a client who pays an amount whether to do it by what they have stored, or with PayPal. */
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

  /** PayPal's window opens first: browsers may never end the closing of this while they change to another page. */
  protected choose(way: PayChoice): void {
    if (way === 'paypal') this.#browser.prepare();
    void this.handle.dismiss(way);
  }
}
