import { Component, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PayChoice, PayChoiceComponent } from '../pay-choice/pay-choice.component';

/** Asks whether to buy an item with the stored payment method or with PayPal. */
@Component({
  selector: 'app-store-buy-method',
  imports: [PayChoiceComponent],
  template: `<app-pay-choice [method]="method()" (choose)="handle.dismiss($event)" />`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class StoreBuyMethod {
  readonly handle = injectModal<PayChoice>();
  readonly method = input('');

  constructor() {
    closeWithPage(this.handle);
  }
}
