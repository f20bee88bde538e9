/*
 * Lists a client's Stripe cards and lets the user add one, remove one or make one the default. The
 * host owns the client and the stored settings, and the cards are derived from them. A change is
 * therefore never made to the list here: it is sent to the server, and then the host reloads.
 * Adding a card leads on to the question whether it should become the default.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { WriteService } from '@core/data/write.service';
import type { Question } from '@core/feedback/alert.service';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { type StoredCard, storedCards } from '@app/gateways/stripe/stored-cards';
import { PaymentCardComponent } from '../payment-card.component';
import type { MethodHost } from '../method-host';
import { RemovalWarning } from '../removal-warning.service';

addIcons({ addOutline, trashOutline });

const USES_OTHER_CARD = 'Recurring payments will be taken from another stored card.';

/** A client's cards at Stripe, for the business and for the client. */
@Component({
  selector: 'app-payment-gateway-stripe-client-settings-component',
  imports: [ImgDefaultDirective, IonIcon, ListFrameComponent, PaymentCardComponent],
  templateUrl: './stripe-client-settings.component.html',
  styleUrl: './stripe-client-settings.component.css',
})
export class PaymentGatewayStripeClientSettingsComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #warning = inject(RemovalWarning);
  readonly #writes = inject(WriteService);
  protected readonly isClientApp = inject(StorageService).isClientApp();
  protected readonly defaultPicture = Gateway.DEFAULT_CARD_ICON;

  readonly host = input.required<MethodHost>();

  /**
   * Follows the host's settings, so calling it again after `stored.reload()` gives the new cards.
   */
  protected readonly cards = computed(() => storedCards(this.host().settings()));

  protected async add(): Promise<void> {
    const publicKey = String(this.host().settings()['stripe_publishable_key']);
    const inputs = { clientId: this.host().client().id, publicKey };
    const { primary, others } = this.cards();
    // Collected before the form opens, to tell the new card from the old ones later. With ids a
    // and b before and `others` holding b and c afterwards, c is the added card. A missing primary
    // card only puts undefined into the set.
    const previousIds = new Set([primary, ...others].map((card) => card?.id));
    if (!(await this.#gateways.openForm(Gateway.STRIPE, inputs))) return;
    // Has to finish before `cards()` is read again, or the new card wouldn't be found.
    await this.host().stored.reload();
    // The previous card stays the primary one, even if it was just declined.
    const added = this.cards().others.find(({ id }) => !previousIds.has(id));
    // A first card that comes back as the primary one isn't among `others`, so there is no
    // question and no second reload.
    if (added) await this.setDefault(added, { message: 'Use this card from now on?' });
  }

  protected async setDefault({ id }: StoredCard, ask?: Question): Promise<void> {
    const send = () => this.#gateways.setDefaultStripe(this.host().client().id, id);
    // If the write doesn't succeed, the list stays as it is and nothing is reloaded.
    if (await this.#writes.runWrite({ ask, send, rule: 'result' })) await this.host().stored.reload();
  }

  protected async remove({ id }: StoredCard): Promise<void> {
    const { primary, others } = this.cards();
    // `primary` can be missing, hence the check of `card` itself. Removing a from a and b leaves
    // b, so this is true; removing the only card makes it false.
    const hasOther = [primary, ...others].some((card) => card && card.id !== id);
    const hint = 'If only the card changes, add the new one first.';
    // The warning is looked up only for the last card. It must be ready before the question,
    // because it is part of its text.
    const effect = hasOther
      ? USES_OTHER_CARD
      : await this.#warning.warningFor(this.host().client().id, 'card', hint);
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove card',
        message: markup`Are you sure you want to remove ${this.host().clientName()}'s stored card details? ${effect}`,
      },
      send: () => this.#gateways.deleteClientStripe(this.host().client().id, id),
      rule: 'result',
      ok: 'Card has been removed successfully',
    });
    if (!removed) return;
    // Optional for a host, so one without this method just reloads.
    this.host().markCollectedChanged?.();
    await this.host().stored.reload();
  }
}
