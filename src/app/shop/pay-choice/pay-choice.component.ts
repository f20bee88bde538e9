import { Component, input, output } from '@angular/core';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/** Undefined if the client closed the dialog. */
export type PayChoice = 'method' | 'paypal' | undefined;

/** Asks whether to pay with the stored payment method or with PayPal. Use it inside a dialog. */
@Component({
  selector: 'app-pay-choice',
  imports: [PopupFrameComponent],
  template: `
    <app-popup-frame title="Select a payment method" [close]="close" [answers]="answers">
      <div>
        <button type="button" class="main-button" (click)="choose.emit('method')">
          Pay with {{ method() }}
        </button>
        <button type="button" class="quiet-button" (click)="choose.emit('paypal')">Pay with Paypal</button>
      </div>
    </app-popup-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    div {
      display: grid;
      gap: 10px;
      padding-top: 4px;
    }
  `,
})
export class PayChoiceComponent {
  /** The type of payment method that the client has or can add: "Card". */
  readonly method = input.required<string>();
  readonly choose = output<PayChoice>();

  protected readonly close = (): void => this.choose.emit(undefined);
  protected readonly answers: readonly PopupAnswer[] = [{ text: 'Close', act: this.close }];
}
