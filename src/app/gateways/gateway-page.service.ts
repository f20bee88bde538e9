import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { StateService } from '@core/state/state.service';
import { clientMethod } from './gateways.state';

/** Opens the client's Stripe or GoCardless page, for businesses that use both. */
@Injectable({ providedIn: 'root' })
export class GatewayPageService {
  readonly #nav = inject(NavController);
  readonly #state = inject(StateService);

  /**
   * Opens the page of the client's payment method. Use `replaceUrl` if the current page only redirects, so that "Back" skips
   * it.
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
    // Keep the previous page's tab until the user has left it.
    if (gateway) this.onPaymentTab(gateway);
  }

  /** Replaces the last tab of the client's finances with the provider's. */
  onPaymentTab(gateway: string): void {
    const title = gateway === Gateway.STRIPE ? 'Stripe' : 'GoCardless';
    this.#state.of(clientMethod).tabs.update((current) => [...current.slice(0, -1), { key: gateway, title }]);
  }
}
