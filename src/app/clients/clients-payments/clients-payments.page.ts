/*
 * Frames the tabs for a client's money: transactions and invoices for staff who may see finances,
 * and the payment method for those who may see that. The tabs live in the client's shared payment
 * state and are built on the first entry of a visit, then kept until the page is destroyed. A
 * business with two providers gets a combined tab, which first loads both stored settings and then
 * lets the gateway page service pick the page. Once one of those pages is open, the last tab is
 * renamed to its key so that the tab matches the route.
 */
import { Component, computed, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { forkJoin, lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientPage } from '@core/page/client-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { type RoutedTab, RoutedTabsComponent } from '@core/ui/routed-tabs/routed-tabs.component';
import { NavService } from '@core/utilities/nav.service';
import { clientMethod } from '@app/gateways/gateways.state';
import { GatewayPageService } from '@app/gateways/gateway-page.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { canSeeFinances, canSeePaymentMethod } from '../client-rights';

/** At a business with two providers, the client's payment method decides which page opens. */
const EITHER_GATEWAY = 'stripe-gocardless';
/**
 * The pages that can take the place of the combined tab. The combined key is among them because
 * the tab can also switch back to it.
 */
const EITHER_GATEWAY_PAGES = ['stripe', 'gocardless', EITHER_GATEWAY];

/** A client's transactions, invoices and payment method. */
@Component({
  selector: 'app-clients-payments',
  imports: [IonRouterOutlet, PageHeaderComponent, RoutedTabsComponent],
  template: `
    <app-page-header [title]="title()" [subtitle]="clientName()" [back]="back">
      <app-routed-tabs slot="below" home="/clients-payments" [tabs]="tabs()" />
    </app-page-header>
    <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
})
export default class ClientsPaymentsPage extends ClientPage {
  readonly #pages = inject(GatewayPageService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #canSeeFinances = canSeeFinances();
  readonly #canSeePaymentMethod = canSeePaymentMethod();

  readonly #finances = computed(() => this.state.of(clientMethod));
  protected readonly title = computed(() =>
    this.#canSeeFinances ? 'Finances' : (this.client().gatewayName ?? ''),
  );
  /**
   * Only the combined tab gets its own open function, as its target isn't known until the settings
   * have loaded. The other tabs pass through unchanged.
   */
  protected readonly tabs = computed<readonly RoutedTab[]>(() =>
    this.#finances()
      .tabs()
      .map((tab) => (tab.key === EITHER_GATEWAY ? { ...tab, open: () => this.#openGateway() } : tab)),
  );
  protected readonly back = (): unknown => this.#nav.navigateBack('/clients-setting');

  constructor() {
    super();
    // The next visit starts from the payment method stored then.
    this.destroyed.onDestroy(() => this.#finances().isTabChange.set(false));
  }

  protected onClientEnter({ gatewayRoute, gatewayName: title = '' }: ClientModel): void {
    const { tabs, isTabChange } = this.#finances();
    // The flag says that the tabs were already built in this visit. Building them again on each
    // entry would undo a switch made further down.
    if (!isTabChange()) {
      const money = [
        { key: 'transactions', title: 'Transactions' },
        { key: 'invoices', title: 'Invoices' },
      ];
      // Without a route for the payment method, or without the right to see it, there is no tab.
      // Someone with only this right gets a single tab.
      const gateway = this.#canSeePaymentMethod && gatewayRoute ? [{ key: gatewayRoute, title }] : [];
      tabs.set([...(this.#canSeeFinances ? money : []), ...gateway]);
      isTabChange.set(true);
    }
    // Saving or removing a payment method can switch between these pages.
    const key = this.router.url.split(/[/?#]/)[2];
    // Takes the second path segment: "/clients-payments/stripe?x=1" splits into "",
    // "clients-payments", "stripe" and "x=1", so the key is "stripe". With Transactions, Invoices
    // and the combined tab, the last one then becomes "stripe". If it already has that key, the
    // same array is returned and nothing changes.
    if (gatewayRoute === EITHER_GATEWAY && this.#canSeePaymentMethod && EITHER_GATEWAY_PAGES.includes(key))
      tabs.update((list) => (list.at(-1)?.key === key ? list : [...list.slice(0, -1), { key, title }]));
  }

  async #openGateway(): Promise<void> {
    const { id } = this.client();
    // Both requests run at once and the replies come in the order listed here, which the
    // destructuring below relies on. If either fails, no page opens.
    const stored = forkJoin([this.#gateways.getClientGoCardless(id), this.#gateways.getClientStripe(id)]);
    const replies = await this.#loader.during(() => lastValueFrom(stored));
    // The user may have switched client or opened another page during the load. Going on would
    // store one client's settings under another or navigate away unasked.
    if (this.client().id !== id || !this.isOnTop()) return;
    const [gocardless, stripe] = replies.map((reply) => payloadOf<ServerRecord>(reply));
    const { gocardlessSetting, stripeSetting } = this.#finances();
    // Both settings are stored before the page service navigates, so the page that opens can find
    // them.
    gocardlessSetting.set(gocardless);
    stripeSetting.set(stripe);
    await this.#pages.onSetupStripeGocardlessTab(gocardless, stripe);
  }
}
