import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaymentCardComponent } from '../payment-card.component';
import { type StoredCard, storedCards } from './stored-cards';

addIcons({ addOutline, trashOutline });

/** The cards that a client has stored with Stripe, for the business and for the client. */
@Component({
  selector: 'app-payment-gateway-stripe-client-settings-component',
  imports: [ImgDefaultDirective, IonIcon, ListFrameComponent, PaymentCardComponent],
  templateUrl: './stripe-client-settings.component.html',
  styleUrl: './stripe-client-settings.component.css',
})
export class PaymentGatewayStripeClientSettingsComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);
  protected readonly isClientApp = inject(StorageService).isClientApp();
  protected readonly defaultPicture = Gateway.DEFAULT_CARD_ICON;

  /** Loads what the provider says of the client; empty when no card is stored. */
  readonly list = input.required<PagedList<ServerRecord>>();
  /** What it has loaded, also without a card. */
  readonly settings = input.required<ServerRecord>();
  readonly clientId = input.required<string>();
  readonly clientFirst = input('');
  readonly clientLast = input('');
  readonly isAllowAddPayment = input(false);
  readonly addPayment = output<void>();

  protected readonly cards = computed(() => storedCards(this.settings()));
  protected readonly holder = computed(() => `${this.clientFirst()} ${this.clientLast()}`.trim());

  protected async add(): Promise<void> {
    const publicKey = String(this.settings()['stripe_publishable_key']);
    const inputs = { clientId: this.clientId(), publicKey };
    if (await this.#gateways.openForm(Gateway.STRIPE, inputs)) await this.list().reload();
  }

  protected async setDefault({ id }: StoredCard): Promise<void> {
    const send = () => this.#gateways.setDefaultStripe(this.clientId(), id);
    if (await this.#writes.runWrite({ send, rule: 'result' })) await this.list().reload();
  }

  protected async remove({ id }: StoredCard): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove card',
        message: markup`Are you sure you want to remove ${this.holder()}'s stored card details? All client Recurring payments will be cancelled.`,
      },
      send: () => this.#gateways.deleteClientStripe(this.clientId(), id),
      rule: 'result',
      ok: 'Card has been removed successfully',
    });
    if (removed) await this.list().reload();
  }
}
