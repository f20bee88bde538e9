/*
 * Shows the GoCardless card with one option, the number of days until a failed payment is retried.
 * The select writes to form, which is built on record, and nothing reaches the parent until "Save"
 * emits record(). Disconnecting goes out through an output of its own, after the card has asked
 * the user.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ToastService } from '@core/feedback/toast.service';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { editedCopy } from './edited-copy';
import { GatewayCardComponent } from './gateway-card.component';
import type { GocardlessSettingModel } from './provider-settings';

/**
 * The values are strings, as in the settings: '1' to '7' and 'never'. The first day is written out
 * because its text is singular, while the others are built as "2 days" up to "7 days".
 */
const RETRY_FAILED_PAYMENT_TYPES = [
  { value: '1', text: '1 day' },
  ...['2', '3', '4', '5', '6', '7'].map((value) => ({ value, text: `${value} days` })),
  { value: 'never', text: 'Never, do not auto-retry' },
];

@Component({
  selector: 'app-payment-gateway-gocardless-setting',
  imports: [FORM, GatewayCardComponent, IonIcon],
  template: `
    <app-gateway-card
      gateway="gocardless"
      [disabled]="disabled()"
      [status]="gateway().is_connected ? gateway().gc_inform_email : ''"
      [isConnected]="gateway().is_connected"
      (disconnected)="gatewayDisconect.emit(true)"
    >
      @if (!gateway().is_connected) {
        <button
          slot="links"
          type="button"
          class="text-button plus"
          (click)="toast.info('GoCardless not connected')"
        >
          <ion-icon name="add-outline" />Connect with GoCardless
        </button>
      }
      <app-field label="For failed payments, auto-retry after" [isShort]="true" [isSelect]="true">
        <select id="retry-failed-payment-days" [(ngModel)]="form.auto_retry_failed_payment_days">
          @if (!record().auto_retry_failed_payment_days) {
            <option value="">Choose</option>
          }
          @for (type of types; track type.value) {
            <option [value]="type.value">{{ type.text }}</option>
          }
        </select>
      </app-field>
      @if (record().auto_retry_failed_payment_days) {
        <button type="button" class="text-button" (click)="gatewayChange.emit(record())">Save</button>
      }
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayGocardlessSetting {
  protected readonly toast = inject(ToastService);
  protected readonly types = RETRY_FAILED_PAYMENT_TYPES;

  readonly gateway = input.required<GocardlessSettingModel>();
  readonly disabled = input(false);
  readonly gatewayChange = output<GocardlessSettingModel>();
  readonly gatewayDisconect = output<true>();

  /**
   * An empty number of days means that nothing is chosen yet: the template then offers "Choose"
   * and hides "Save". Once the record has a value, "Choose" disappears, so the select can't go
   * back to empty.
   */
  protected readonly record = editedCopy(this.gateway);
  protected readonly form = fields(this.record);
}
