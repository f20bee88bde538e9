import { Component, input, output } from '@angular/core';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/** How somebody pays who can do it in two ways; nothing when they have closed the question. */
export type PayChoice = 'method' | 'paypal' | undefined;

/** Inside a dialog: asks a client whether to pay by what they have stored, or with PayPal. */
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
  /** What the client has stored, or could: "Card". */
  readonly method = input.required<string>();
  readonly choose = output<PayChoice>();

  protected readonly close = (): void => this.choose.emit(undefined);
  protected readonly answers: readonly PopupAnswer[] = [{ text: 'Close', act: this.close }];
}
