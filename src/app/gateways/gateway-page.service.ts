import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { StateService } from '@core/state/state.service';
import { clientMethod } from './gateways.state';

/** Which provider's page is open among those about a client's finances, at a business with Stripe and GoCardless. */
@Injectable({ providedIn: 'root' })
export class GatewayPageService {
  readonly #nav = inject(NavController);
  readonly #state = inject(StateService);

  /**
   * Opens the page that fits what the client has stored. In place of a page that only leads on, the way back doesn't end
   * there again.
   */
  async onSetupStripeGocardlessTab(
    gocardless: { readonly gocardless_info?: unknown } | null | undefined,
    stripe: { readonly cards?: unknown } | null | undefined,
    replaceUrl = false,
  ): Promise<void> {
    this.#state.of(clientMethod).clearSetting();
    const hasCards = Array.isArray(stripe?.cards) && stripe.cards.length > 0;
    const gateway = hasCards ? Gateway.STRIPE : gocardless?.gocardless_info ? Gateway.GOCARDLESS : null;
    const page = `/clients-payments/${gateway ?? 'stripe-gocardless'}`;
    await this.#nav.navigateRoot(page, { animated: false, replaceUrl });
    // The tab of the page before has to stay until the user has left it.
    if (gateway) this.onPaymentTab(gateway);
  }

  /** Puts the provider's tab in the last place of the client's finances. */
  onPaymentTab(gateway: string): void {
    const title = gateway === Gateway.STRIPE ? 'Stripe' : 'GoCardless';
    this.#state.of(clientMethod).tabs.update((current) => [...current.slice(0, -1), { key: gateway, title }]);
  }
}
