import { Component, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PayChoice, PayChoiceComponent } from '../pay-choice/pay-choice.component';

/** Asks a client who pays an amount whether to do it by what they have stored, or with PayPal. */
@Component({
  selector: 'app-paynow-online-methods-popover',
  imports: [PayChoiceComponent],
  template: `<app-pay-choice [method]="method()" (choose)="handle.dismiss($event)" />`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaynowOnlineMethodsPopover {
  readonly handle = injectModal<PayChoice>();
  readonly method = input('');

  constructor() {
    closeWithPage(this.handle);
  }
}
