/*
 * Shows the PayPal card, where online_payments decides whether the provider counts as connected.
 * "Connect with Paypal" only switches this field on in the edited record and opens the options;
 * nothing is sent until the user saves. Saving emits the edited record, and disconnecting emits
 * the loaded one with online_payments off.
 */
import { Component, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ToastService } from '@core/feedback/toast.service';
import { fields } from '@core/records/fields';
import { isEmail } from '@core/records/texts';
import { FORM } from '@core/ui/form';
import { editedCopy } from './edited-copy';
import { GatewayCardComponent } from './gateway-card.component';
import type { PaypalSettingModel } from './provider-settings';

/** PayPal is the only provider that can be connected in the app, as it only needs an email address. */
@Component({
  selector: 'app-payment-gateway-paypal-setting',
  imports: [FORM, GatewayCardComponent, IonIcon],
  template: `
    <app-gateway-card
      gateway="paypal"
      [status]="gateway().online_payments ? 'Connected (' + gateway().paypal_email + ')' : ''"
      [isConnected]="gateway().online_payments"
      [(isOpen)]="isOpen"
      (disconnected)="disconnect()"
    >
      @if (!gateway().online_payments) {
        <button slot="links" type="button" class="text-button plus" (click)="connect()">
          <ion-icon name="add-outline" />Connect with Paypal
        </button>
      }
      <app-field label="PayPal email address" [hasError]="isWrong()">
        <input type="email" autocomplete="email" [(ngModel)]="form.paypal_email" />
      </app-field>
      <button type="button" class="text-button" (click)="save()">Save</button>
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayPaypalSetting {
  readonly #toast = inject(ToastService);

  readonly gateway = input.required<PaypalSettingModel>();
  readonly gatewayChange = output<PaypalSettingModel>();

  protected readonly record = editedCopy(this.gateway);
  protected readonly form = fields(this.record);
  /**
   * Starts closed and falls back to closed when online_payments of the loaded settings changes.
   * connect() and the card can set it in between.
   */
  protected readonly isOpen = linkedSignal({
    source: () => this.gateway().online_payments,
    computation: () => false,
  });
  protected readonly isWrong = signal(false);

  /**
   * Acts as a toggle: the first press sets online_payments to true and opens the options, the
   * second sets it back to false and closes them.
   */
  protected connect(): void {
    this.form.online_payments.update((isOn) => !isOn);
    this.isOpen.set(this.record().online_payments);
  }

  protected disconnect(): void {
    this.isOpen.set(false);
    // Built from the loaded settings, so that an address typed but not saved isn't sent along.
    this.gatewayChange.emit({ ...this.gateway(), online_payments: false });
  }

  protected save(): void {
    const { paypal_email } = this.record();
    // Only an address that isn't empty is checked, so an empty one is emitted as it is. The result
    // also marks the field until the next save passes the check.
    this.isWrong.set(Boolean(paypal_email) && !isEmail(paypal_email));
    if (this.isWrong()) this.#toast.danger('Paypal email invalid');
    else this.gatewayChange.emit(this.record());
  }
}
