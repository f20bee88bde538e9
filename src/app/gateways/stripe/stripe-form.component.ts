/*
 * Puts the card controls in a modal with a save button, for adding a single card. The controls do
 * all the work of storing, and this form only passes them the client and the key, then closes once
 * they report success.
 */
import { Component, input, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentGatewayStripeControlsComponent } from './stripe-controls.component';

/** Adds a client's card. */
@Component({
  selector: 'app-payment-gateway-stripe-form-component',
  imports: [ModalFrameComponent, PaymentGatewayStripeControlsComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Add new card">
      <app-payment-gateway-stripe-controls-component [clientId]="clientId()" [publicKey]="publicKey()" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayStripeFormComponent {
  readonly handle = injectModal<'stored'>();

  readonly clientId = input.required<string>();
  readonly publicKey = input.required<string>();
  protected readonly controls = viewChild.required(PaymentGatewayStripeControlsComponent);

  protected readonly save = async (): Promise<void> => {
    // The result tells the opener that a card was stored. After a failed save the modal stays open
    // with the entered card.
    if (await this.controls().onSave()) await this.handle.dismiss('stored');
  };
}
