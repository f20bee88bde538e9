/*
 * Decides on entry whether the client already has a card or bank account, and either stays to
 * offer both forms or hands over to the page of the stored method. The replies are kept in the
 * shared client method state, which lets a later entry skip the requests. Each wait is followed by
 * a check that the same client is still shown and the page is on top, as both can change
 * meanwhile.
 */
import { Component, computed, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';
import { forkJoin, lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { PagedList } from '@core/data/paged-list';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientPage } from '@core/page/client-page';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { gocardlessSetting } from '@app/gateways/client-gateway-settings';
import { clientMethod } from '@app/gateways/gateways.state';
import { GatewayPageService } from '@app/gateways/gateway-page.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { hasCards } from '@app/gateways/stripe/stored-cards';

addIcons({ addOutline });

/** Clients without a payment method can add one here. For others, the page of their payment method opens. */
@Component({
  selector: 'app-clients-stripe-gocardless',
  imports: [IonIcon, ListFrameComponent],
  template: `
    <app-list-frame
      [list]="list"
      skeleton="facts"
      picture="assets/icon/client_transactions_empty.svg"
      text="No payment details stored yet"
    >
      <div slot="empty">
        @for (method of methods; track method.type) {
          <button type="button" class="main-button" (click)="add(method.type)">
            <ion-icon name="add-outline" />{{ method.title }}
          </button>
        }
      </div>
    </app-list-frame>
  `,
  styles: `
    div {
      display: grid;
      gap: 12px;
      max-width: 100%;
      margin-top: 24px;
    }
  `,
})
export default class ClientStripeGocardlessPage extends ClientPage {
  readonly #pages = inject(GatewayPageService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #nav = inject(NavController);
  readonly #finances = computed(() => this.state.of(clientMethod));

  protected readonly methods = [
    { type: Gateway.STRIPE, title: 'Add Card (Stripe)' },
    { type: Gateway.GOCARDLESS, title: 'Add Bank Account (Gocardless)' },
  ] as const;
  /** Always empty, as the page closes if the client has a payment method. */
  protected readonly list = new PagedList<object>({ load: () => this.#load() });

  /**
   * Null means that a setting is not known, not that it is empty. Only if both are known, without
   * GoCardless details or Stripe cards, does the page show its buttons without a request.
   */
  protected async onClientEnter(): Promise<void> {
    const { gocardlessSetting, stripeSetting } = this.#finances();
    const [gocardless, stripe] = [gocardlessSetting(), stripeSetting()] as (ServerRecord | null)[];
    const hasNothing = gocardless && stripe && !gocardless['gocardless_info'] && !hasCards(stripe);
    if (hasNothing) this.list.show([]);
    else await this.list.enter();
  }

  async #load(): Promise<readonly object[]> {
    // The id and the state object are taken before the wait, so the replies go where they belong
    // and the check below can notice a change of client.
    const { id } = this.client();
    const finances = this.#finances();
    // forkJoin gives a result only when both requests have completed. If one fails, neither
    // setting is stored.
    const replies = await lastValueFrom(
      forkJoin([this.#gateways.getClientGoCardless(id), this.#gateways.getClientStripe(id)]),
    );
    const [gocardless, stripe] = replies.map((reply) => payloadOf<ServerRecord>(reply));
    finances.gocardlessSetting.set(gocardless);
    finances.stripeSetting.set(stripe);
    // The replies are stored in any case, but only the page in view for this client may open
    // another tab.
    if (this.client().id === id && this.isOnTop())
      await this.#pages.onSetupStripeGocardlessTab(gocardless, stripe, true);
    return [];
  }

  protected async add(type: 'stripe' | 'gocardless'): Promise<void> {
    const { id } = this.client();
    // Renamed because the imported function gocardlessSetting is called below and would be hidden
    // by a local of that name.
    const { gocardlessSetting: gocardless, stripeSetting } = this.#finances();
    const stored = await this.#gateways.openForm(Gateway.STRIPE_GOCARDLESS, {
      clientId: id,
      stripeSetting: stripeSetting() as ServerRecord,
      gocardlessSetting: gocardlessSetting(gocardless() as ServerRecord),
      type,
    });
    // Comes before the check below, so that even after the user has left, the next entry can't
    // take the shortcut for clients without a method.
    if (stored) gocardless.set(null);
    // The form may have been open for a while. Without this check, a late result would reload or
    // navigate for another client.
    if (this.client().id !== id || !this.isOnTop()) return;
    if (!stored) {
      // `gocardless` is null if a reply was lost. A payment method may have been saved, so reload.
      if (!gocardless()) await this.list.reload();
      return;
    }
    // Drops the settings from before the form, which don't include the new method.
    this.state.of(clientMethod).clearSetting();
    // Keep the tab of this page until the user has left it.
    await this.#nav.navigateRoot(`/clients-payments/${stored}`, { animated: false, replaceUrl: true });
    this.#pages.onPaymentTab(stored);
  }
}
