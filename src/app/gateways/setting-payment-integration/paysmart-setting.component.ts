/*
 * Shows the PaySmart card with one switch, for who pays the credit card fees. There is no "Save"
 * button: moving the switch emits the settings at once with the new value, and disconnecting emits
 * them with is_connected set to false. What the card shows depends on hasAccount, not on
 * is_connected.
 */
import { Component, input, linkedSignal, output } from '@angular/core';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { GatewayCardComponent } from './gateway-card.component';
import type { PaysmartSettingModel } from './provider-settings';

@Component({
  selector: 'app-payment-gateway-paysmart-setting',
  imports: [GatewayCardComponent, SwitchFieldComponent],
  template: `
    <app-gateway-card
      gateway="paysmart"
      [disabled]="disabled()"
      [status]="gateway().hasAccount ? 'Connected' : ''"
      [isConnected]="gateway().hasAccount"
      (disconnected)="gatewayChange.emit({ ...gateway(), is_connected: false })"
    >
      <app-switch-field
        label="Customer pays the Credit Card Merchant Fees if they are paying by credit card"
        [isOn]="isOn()"
        (isOnChange)="change($event)"
      />
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayPaysmartSetting {
  readonly gateway = input.required<PaysmartSettingModel>();
  readonly disabled = input(false);
  readonly gatewayChange = output<PaysmartSettingModel>();
  protected readonly isOn = linkedSignal(() => this.gateway().clientpay_paysmart_customer_pay_fees);

  /** After a failed save, the switch keeps its new position. Moving it back then needs no request. */
  protected change(isOn: boolean): void {
    this.isOn.set(isOn);
    // With false loaded, switching on emits true. If that save fails, the loaded value is still
    // false, so switching off again matches it and emits nothing.
    if (isOn !== this.gateway().clientpay_paysmart_customer_pay_fees)
      this.gatewayChange.emit({ ...this.gateway(), clientpay_paysmart_customer_pay_fees: isOn });
  }
}
