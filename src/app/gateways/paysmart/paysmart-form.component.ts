/*
 * Shows the Paysmart fields in a modal with a save button in its footer. The inputs go unchanged
 * to the controls component, which holds the entered values, checks them and sends them. Saving
 * calls `onSave` on that child and closes the modal with its result. If a check or the write
 * fails, the result is undefined and the modal stays open with the entries intact.
 */
import { Component, computed, input, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { PaysmartForm } from '../client-gateway-settings';
import { type BuyItem, type ClientPayResult, isOneOff } from '../client-pay';
import type { MethodType } from '../entry/pay-method';
import { PaymentGatewayPaysmartControlsComponent } from './paysmart-controls.component';

/** Sets up a client's recurring payment, replacing the current one, and buys `buyItem` from the store. */
@Component({
  selector: 'app-payment-gateway-paysmart-form-component',
  imports: [ModalFrameComponent, PaymentGatewayPaysmartControlsComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="title()">
      <app-payment-gateway-paysmart-controls-component
        [clientId]="clientId()"
        [settings]="settings()"
        [isAdd]="isAdd()"
        [isMethodOnly]="isMethodOnly()"
        [type]="type()"
        [buyItem]="buyItem()"
      />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayPaysmartFormComponent {
  readonly handle = injectModal<ClientPayResult>();

  readonly clientId = input.required<string>();
  readonly settings = input.required<PaysmartForm>();
  readonly isAdd = input(true);
  readonly isMethodOnly = input(false);
  readonly type = input<MethodType | ''>('');
  readonly buyItem = input<BuyItem>();
  protected readonly title = computed(() => {
    // Tested first, so this title applies even if an item is given.
    if (this.isMethodOnly()) return 'Replace payment method';
    return isOneOff(this.buyItem()) ? 'New payment' : 'New recurring payment';
  });
  /**
   * Reading this before the view is rendered would throw, so use it only in handlers such as
   * `save`.
   */
  protected readonly controls = viewChild.required(PaymentGatewayPaysmartControlsComponent);

  /**
   * An arrow function, because the template hands it to the footer as a value and it must keep its
   * `this`.
   */
  protected readonly save = async (): Promise<void> => {
    const done = await this.controls().onSave();
    if (done) await this.handle.dismiss(done);
  };
}
