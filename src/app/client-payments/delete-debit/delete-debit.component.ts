/*
 * Asks for confirmation in a popup and reports the answer through the modal handle. It removes
 * nothing itself: whoever opened it has to act on the result. "Yes" dismisses it with a confirming
 * value and "No" dismisses it without one.
 */
import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { warningOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { METHOD_REMOVAL_WARNING } from '@app/gateways/method-removal-warning';

addIcons({ warningOutline });

/** Asks before a direct debit payment method is removed, and says what else will end. */
@Component({
  selector: 'app-payment-gateway-delete-debit-component',
  imports: [IonIcon, PopupFrameComponent],
  template: `
    <app-popup-frame title="Remove payment method" [answers]="answers">
      <p class="warning">
        <ion-icon name="warning-outline" />
        <span>
          {{ removalWarning }} If only the card or account changes, update it instead.<br /><br />
          Are you sure you want to continue?
        </span>
      </p>
    </app-popup-frame>
  `,
})
export class PaymentGatewayDeleteDebitComponent {
  /**
   * Both fields can only be true, so a result always means "Yes". The opener must treat a missing
   * result as a refusal.
   */
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();
  protected readonly removalWarning = METHOD_REMOVAL_WARNING;
  /**
   * The functions read `handle` only when a button is pressed. "Yes" is marked as dangerous
   * because it agrees to the removal.
   */
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'No', act: () => this.handle.dismiss() },
    { text: 'Yes', act: () => this.handle.dismiss({ dismissed: true, isConfirm: true }), isDanger: true },
  ];

  constructor() {
    closeWithPage(this.handle);
  }
}
