/*
 * Shows the Stripe gateway's card with the links that fit its connection state. A connected
 * gateway can be reconnected, disconnected or opened in the dashboard. One that isn't connected
 * offers a connect link, but only while it has no alert. Connecting and reconnecting just show a
 * toast that points to the website, and a confirmed disconnection is handed to the parent.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';
import { openExternal } from '@core/device/open-external';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { environment } from '@environment';
import { GatewayCardComponent } from './gateway-card.component';
import type { StripeSettingModel } from './provider-settings';
import { StripeDisconnectComponent } from './stripe-disconnect.component';

addIcons({ addOutline });

@Component({
  selector: 'app-payment-gateway-stripe-setting',
  imports: [GatewayCardComponent, IonIcon],
  template: `
    <app-gateway-card
      gateway="stripe"
      [disabled]="disabled()"
      [status]="gateway().alert"
      [isWrong]="!gateway().is_connected"
    >
      <div slot="links" class="links">
        @if (gateway().is_connected) {
          <button
            type="button"
            class="text-button"
            (click)="toast.info('Please re-connect Stripe on website')"
          >
            Reconnect
          </button>
          <button type="button" class="text-button danger" (click)="disconnect()">Disconnect</button>
          <button type="button" class="text-button" (click)="openDashboard()">Dashboard</button>
        } @else if (!gateway().alert) {
          <button
            type="button"
            class="text-button plus"
            (click)="toast.info('Please connect Stripe on website')"
          >
            <ion-icon name="add-outline" />Connect with Stripe
          </button>
        }
      </div>
    </app-gateway-card>
  `,
  styleUrl: './gateway-options.css',
})
export class PaymentGatewayStripeSetting {
  readonly #modal = inject(ModalService);
  protected readonly toast = inject(ToastService);

  readonly gateway = input.required<StripeSettingModel>();
  readonly disabled = input(false);
  /**
   * Emits only after the user has confirmed in the popup, so the parent doesn't have to ask again.
   * The parent has to do the disconnecting and pass a new `gateway`, because this component
   * changes neither.
   */
  readonly gatewayDisconect = output<true>();

  protected readonly openDashboard = (): void =>
    openExternal(`${environment.STRIPE_DASHBOARD_URL}/dashboard`);

  protected async disconnect(): Promise<void> {
    const answer = await this.#modal.openModal(StripeDisconnectComponent, {}, 'modal-popup');
    // Closing the popup without confirming gives no result, and then nothing is emitted.
    if (answer?.isConfirm) this.gatewayDisconect.emit(true);
  }
}
