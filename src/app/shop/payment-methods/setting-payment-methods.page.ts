/*
 * Shows the client's payment method in the card of the gateway that `OwnMethod` reports, and
 * leaves again when the client came just to store one. Entering the page loads the method, and
 * `gateway` then picks the card. Once a method is stored, the effect refreshes the next payment's
 * report and checks whether to go back. The same check runs after each entry, because the effect
 * reacts to changed settings and not to the page being opened. The `returnUrl` in the page's
 * address decides where "back" leads.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { OneRecord } from '@core/data/one-record';
import type { ServerRecord } from '@core/data/reply';
import { BasePage } from '@core/page/base-page';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { PaymentGatewayDebitsuccessClientSettingsComponent } from '@app/client-payments/debitsuccess/debitsuccess-client-settings.component';
import { PaymentGatewayEzidebitClientSettingsComponent } from '@app/client-payments/ezidebit/ezidebit-client-settings.component';
import { PaymentGatewayGocardlessClientSettingsComponent } from '@app/client-payments/gocardless/gocardless-client-settings.component';
import { ClientsPaysmartIntegrationComponent } from '@app/client-payments/paysmart/clients-paysmart-integration.component';
import { PaymentGatewayStripeClientSettingsComponent } from '@app/client-payments/stripe/stripe-client-settings.component';
import { nextPaymentLabel } from '@app/finances/client-report';
import { ClientReportService } from '@app/finances/client-report.service';
import { gocardlessSetting } from '@app/gateways/client-gateway-settings';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { OwnMethod, hasStored } from './own-method';

/**
 * Has no leading slash, because it is compared with `returnUrl` as written in the address. `back`
 * adds the slash.
 */
const FINANCES = 'tabs/payments';

/** The signed-in client's payment method, as the business's provider has it. */
@Component({
  selector: 'app-setting-payment-methods',
  imports: [
    ClientsPaysmartIntegrationComponent,
    ListFrameComponent,
    PageHeaderComponent,
    PaymentGatewayDebitsuccessClientSettingsComponent,
    PaymentGatewayEzidebitClientSettingsComponent,
    PaymentGatewayGocardlessClientSettingsComponent,
    PaymentGatewayStripeClientSettingsComponent,
  ],
  template: `
    <app-page-header title="Payment Method" [back]="back" />
    @if (report.record(); as next) {
      @if (next.next_payment_refused) {
        <p class="note" role="status">
          {{ nextPaymentLabel(next) }}: {{ next.next_payment_amount }} on {{ next.next_payment_date }}
        </p>
      }
    }
    @switch (gateway()) {
      @case (Gateway.STRIPE) {
        <app-payment-gateway-stripe-client-settings-component [host]="method" />
      }
      @case (Gateway.DEBITSUCCESS) {
        <app-payment-gateway-debitsuccess-client-settings-component [host]="method" />
      }
      @case (Gateway.EZIDEBIT) {
        <app-payment-gateway-ezidebit-client-settings-component [host]="method" />
      }
      @case (Gateway.GOCARDLESS) {
        <app-payment-gateway-gocardless-client-settings-component [host]="method" />
      }
      @case (Gateway.PAYSMART) {
        <app-clients-paysmart-integration-component [host]="method" [isClientRecurring]="true" />
      }
      @case (Gateway.STRIPE_GOCARDLESS) {
        <app-list-frame
          [list]="method.stored"
          skeleton="facts"
          picture="assets/icon/client_transactions_empty.svg"
          text="No card/bank details stored yet"
          action="Add new card/bank account"
          (add)="add()"
        />
      }
      @default {
        <app-list-frame [list]="method.stored" skeleton="facts" picture="" />
      }
    }
  `,
  styles: `
    .note {
      margin: 0;
      padding: 12px var(--side);
    }
  `,
})
export default class SettingPaymentMethodsPage extends BasePage {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #nav = inject(NavService);
  readonly #reports = inject(ClientReportService);

  protected readonly Gateway = Gateway;
  protected readonly nextPaymentLabel = nextPaymentLabel;
  /**
   * Created without `isRecurring`, so unless the business uses Paysmart, `#load` takes the gateway
   * from the client's payment methods and doesn't go straight to Debitsuccess.
   */
  protected readonly method = new OwnMethod();
  /**
   * Undefined until the settings are loaded. The template's default case then shows the plain list
   * frame, as it does for a gateway without a card here.
   */
  protected readonly gateway = computed(() => this.method.settings()['gateway_name']);
  /** Clients who replace a declined card read here what will be taken from the new one. */
  protected readonly report = new OneRecord('next payment', () =>
    this.#reports.read(this.method.client().id),
  );

  constructor() {
    super();
    // Depends on `settings` alone. The calls run untracked, so signals that they read, such as
    // those behind `isOnTop`, can't run the effect again and reload the report needlessly.
    effect(() => {
      if (!hasStored(this.method.settings())) return;
      untracked(() => {
        this.#leaveWhenDone();
        void this.report.reloadQuietly();
      });
    });
  }

  async ngOnEnter(): Promise<void> {
    // Wait for the load before checking, or the check would judge old or empty settings. It is
    // needed besides the effect: if the method was already in the shared slice, the settings may
    // not change and the effect may have run before the page was on top.
    await this.method.stored.enter();
    this.#leaveWhenDone();
  }

  /** Clients sent here by the "Finances" menu return to it as soon as a payment method is stored. */
  #leaveWhenDone(): void {
    const isDone = this.#returnUrl() === FINANCES && hasStored(this.method.settings());
    // Settings can change while another page covers this one. Without `isOnTop`, going back then
    // would take the client away from that other page.
    if (isDone && this.isOnTop()) void this.back();
  }

  /**
   * An arrow function, because the template hands it to the header as a value and it must keep its
   * `this`.
   */
  protected readonly back = (): Promise<boolean> => {
    const toMenu = () => this.#nav.navigateBack('/setting-menu');
    const url = this.#returnUrl();
    // Some links have a `returnUrl` that doesn't exist.
    return url ? this.#nav.navigateBack(`/${url}`).catch(toMenu) : toMenu();
  };

  #returnUrl(): string | undefined {
    // Parsed from the current address at each call, so it follows the address if the page is
    // opened again with another `returnUrl`.
    return (this.router.parseUrl(this.router.url).queryParams as { readonly returnUrl?: string }).returnUrl;
  }

  /**
   * Offered for the combined gateway, where `#load` has put the GoCardless reply in `mandate`
   * beside the Stripe settings. The form needs both, as the client may choose either.
   */
  protected async add(): Promise<void> {
    const { stripe_publishable_key, mandate } = this.method.settings();
    const stored = await this.#gateways.openForm(Gateway.STRIPE_GOCARDLESS, {
      clientId: this.method.client().id,
      stripeSetting: { stripe_publishable_key: String(stripe_publishable_key) },
      gocardlessSetting: gocardlessSetting((mandate ?? {}) as ServerRecord),
    });
    // The reload replaces the combined gateway's name with that of the chosen one, which switches
    // the card and starts the effect. A form that returns nothing leaves all as it was.
    if (stored) await this.method.stored.reload();
  }
}
