/*
 * Shows the Ezidebit connection and one switch, which is saved by emitting the whole record as
 * soon as it moves. `isOn` holds the position shown and `gateway` the saved one, and comparing the
 * two decides whether there is anything to send.
 */
import { Component, input, linkedSignal, output } from '@angular/core';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { GatewayCardComponent } from './gateway-card.component';
import type { EzidebitSettingModel } from './provider-settings';

@Component({
  selector: 'app-payment-gateway-ezidebit-setting',
  imports: [GatewayCardComponent, SwitchFieldComponent],
  template: `
    <app-gateway-card
      gateway="ezidebit"
      [disabled]="disabled()"
      [status]="gateway().hasAccount ? 'Connected' : ''"
      [isConnected]="gateway().hasAccount"
      (disconnected)="gatewayChange.emit({ ...gateway(), is_connected: false })"
    >
      <app-switch-field
        label="If an Ezidebit payment dishonours/fails, do NOT retry the payment again automatically"
        [isOn]="isOn()"
        [disabled]="!gateway().is_connected"
        (isOnChange)="change($event)"
      />
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayEzidebitSetting {
  readonly gateway = input.required<EzidebitSettingModel>();
  readonly disabled = input(false);
  readonly gatewayChange = output<EzidebitSettingModel>();
  /**
   * Can be set locally, but a new record in `gateway` replaces it with the saved value.
   */
  protected readonly isOn = linkedSignal(() => this.gateway().clientpay_ezidebit_do_not_retry);

  /** After a failed save, the switch keeps its new position. Moving it back then needs no request. */
  protected change(isOn: boolean): void {
    this.isOn.set(isOn);
    // Compared with the saved value, not the previous position. If false is saved, moving to true
    // emits; if that save fails, `gateway` still says false, so moving back emits nothing.
    if (isOn !== this.gateway().clientpay_ezidebit_do_not_retry)
      this.gatewayChange.emit({ ...this.gateway(), clientpay_ezidebit_do_not_retry: isOn });
  }
}
