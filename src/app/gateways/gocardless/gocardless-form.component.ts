/*
 * Shows the bank account controls in a modal and closes it once they have stored something. The
 * inputs pass straight through to the controls, which hold the form itself. Saving runs the other
 * way: the footer calls `save`, which reaches the controls through a view query.
 */
import { Component, input, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { GocardlessSetting } from '../client-gateway-settings';
import { PaymentGatewayGocardlessControlsComponent } from './gocardless-controls.component';

/** Adds or replaces the bank account of a client's mandate. */
@Component({
  selector: 'app-payment-gateway-gocardless-form-component',
  imports: [ModalFrameComponent, PaymentGatewayGocardlessControlsComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Add Bank Account">
      <app-payment-gateway-gocardless-controls-component
        [clientId]="clientId()"
        [settings]="settings()"
        [isAdd]="isAdd()"
      />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayGocardlessFormComponent {
  readonly handle = injectModal<'stored'>();

  readonly clientId = input.required<string>();
  readonly settings = input.required<GocardlessSetting>();
  readonly isAdd = input(true);
  /**
   * Reading a required query before the view exists throws, so it's read only inside `save`.
   */
  protected readonly controls = viewChild.required(PaymentGatewayGocardlessControlsComponent);

  protected readonly save = async (): Promise<void> => {
    // A falsy result keeps the modal open, so that the entry can be corrected and saved again.
    if (await this.controls().onSubmit()) await this.handle.dismiss('stored');
  };
}
