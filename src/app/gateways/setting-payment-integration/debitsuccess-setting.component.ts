/*
 * Edits the Debitsuccess fees on a copy and emits a complete record to save. The controls write
 * through `form` into `record`, which keeps unsaved edits when `gateway` is reloaded. The Save
 * button emits after the amounts are checked, whereas switching the client charge off emits at
 * once. Disconnecting emits the record from `gateway`, not the copy, so unsaved fees are not
 * included.
 */
import { Component, ElementRef, inject, input, output } from '@angular/core';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FORM } from '@core/ui/form';
import { editedCopy } from './edited-copy';
import { GatewayCardComponent } from './gateway-card.component';
import type { DebitsuccessSettingModel } from './provider-settings';

/**
 * The amounts are converted with `+($event ?? 0)`, so the record holds numbers: '2.50' becomes 2.5
 * and a cleared field 0.
 */
@Component({
  selector: 'app-payment-gateway-debitsuccess-setting',
  imports: [FORM, GatewayCardComponent],
  template: `
    <app-gateway-card
      gateway="debitsuccess"
      [disabled]="disabled()"
      [status]="gateway().is_connected ? 'Connected' : ''"
      [isConnected]="gateway().is_connected"
      (disconnected)="gatewayChange.emit({ ...gateway(), is_connected: false })"
    >
      <app-switch-field
        label="The client is charged the"
        [isOn]="form.enable_client_charge()"
        (isOnChange)="changeCharge($event)"
      />
      <app-field label="Admin/Signup Fee, it is not absorbed by us" [isShort]="true">
        <app-number-control
          controlId="debitsuccess-client-charge"
          decimal="true"
          [prefix]="sign()"
          [disabled]="!form.enable_client_charge()"
          [model]="form.clientpay_debitsuccess_client_charge()"
          (modelChange)="form.clientpay_debitsuccess_client_charge.set(+($event ?? 0))"
        />
      </app-field>
      <app-field label="The Reversal / Late Payment Fee is" [isShort]="true">
        <app-number-control
          controlId="debitsuccess-late-fee"
          decimal="true"
          [prefix]="sign()"
          [model]="form.clientpay_debitsuccess_late_fee()"
          (modelChange)="form.clientpay_debitsuccess_late_fee.set(+($event ?? 0))"
        />
      </app-field>
      <button type="button" class="text-button" (click)="save()">Save</button>
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayDebitsuccessSetting {
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly gateway = input.required<DebitsuccessSettingModel>();
  readonly disabled = input(false);
  readonly gatewayChange = output<DebitsuccessSettingModel>();

  protected readonly sign = inject(StateService).globalState.currencySign;
  /**
   * Must stay above `form`, which takes it as an argument while the fields are initialised in
   * order.
   */
  protected readonly record = editedCopy(this.gateway);
  protected readonly form = fields(this.record);

  protected save(): void {
    // If an amount in this component's element is invalid, nothing is emitted and the edits stay
    // in the copy.
    if (this.#amounts.areValid(this.#element)) this.#emit();
  }

  /** Switching the fee off is saved right away. */
  protected changeCharge(isOn: boolean): void {
    // Set first, because `#emit` reads the record: the other way round, it would still find the
    // charge switched on and send its amount. Switching on emits nothing, so the amount can be
    // entered before saving.
    this.form.enable_client_charge.set(isOn);
    if (!isOn) this.#emit();
  }

  /** While the fee is off, only the form keeps its amount, in case the user switches it on again. */
  #emit(): void {
    const record = this.record();
    // The zero goes into a new object and not into the copy. With the charge off and 2.5 entered,
    // 0 is emitted, together with the late fee as it stands in the form.
    this.gatewayChange.emit(
      record.enable_client_charge ? record : { ...record, clientpay_debitsuccess_client_charge: 0 },
    );
  }
}
