/*
 * Loads the provider settings, derives what the cards show, and sends the changes they emit. The
 * settings with their options load first, then the GoCardless account status, which is laid over
 * them. Changes go through #save(), which writes, updates the signed-in user, reloads where needed
 * and leaves the page. The gateway in the user's record is shared state that the signals here
 * read, so it is changed before the reload.
 */
import { Component, computed, inject } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { IonContent } from '@ionic/angular/ion-content';
import { type Observable, lastValueFrom } from 'rxjs';
import { type DoneRule, outcome } from '@core/data/outcome';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { BasePage } from '@core/page/base-page';
import { clientsState } from '@core/people/client-list.state';
import { ClientService } from '@core/people/client.service';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { NavService } from '@core/utilities/nav.service';
import { PaymentGatewayService } from '../payment-gateway.service';
import { PaymentGatewayDebitsuccessSetting } from './debitsuccess-setting.component';
import { PaymentGatewayEzidebitSetting } from './ezidebit-setting.component';
import { PaymentGatewayGocardlessSetting } from './gocardless-setting.component';
import { PaymentGatewayPaypalSetting } from './paypal-setting.component';
import { PaymentGatewayPaysmartSetting } from './paysmart-setting.component';
import {
  type GatewaySettingModel,
  type GocardlessSettingModel,
  type PaymentIntegrationModel,
  type PaypalSettingModel,
  availability,
  isSaved,
  isComplete,
  mergeSettings,
  gatewayFields,
  withStatus,
  withoutGocardless,
  withoutStripe,
} from './provider-settings';
import { PaymentGatewayStripeSetting } from './stripe-setting.component';

/**
 * One write and what follows it. #save() keeps user and staysLoaded for itself and passes the rest
 * to the write service, so a new field meant for the page must be taken out there as well.
 */
interface Change {
  readonly send: () => Observable<Reply>;
  readonly rule?: DoneRule;
  readonly ok?: string;
  readonly ignoresServiceText?: boolean;
  /** Fields of the signed-in user's record to update afterwards. */
  readonly user?: Partial<UserModel>;
  /**
   * Skips the reload after the write. This only suits changes that leave payment_gateway as it is,
   * because #changeUser() otherwise hides the cards and counts on the reload to bring them back.
   */
  readonly staysLoaded?: boolean;
}

/** The business's payment providers: connections, options and disconnecting. */
@Component({
  selector: 'app-setting-payment-integration',
  imports: [
    IonContent,
    PageHeaderComponent,
    PaymentGatewayDebitsuccessSetting,
    PaymentGatewayEzidebitSetting,
    PaymentGatewayGocardlessSetting,
    PaymentGatewayPaypalSetting,
    PaymentGatewayPaysmartSetting,
    PaymentGatewayStripeSetting,
    PullToRefreshComponent,
    RetryComponent,
    SkeletonComponent,
  ],
  templateUrl: './setting-payment-integration.page.html',
})
export default class SettingPaymentIntegrationPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #writes = inject(WriteService);

  protected readonly settings = new OneRecord('payment providers', () => this.#read());
  readonly #status = new OneRecord('GoCardless account', () => this.#readStatus());
  readonly #inUse = computed(() => this.#state.globalState.user().payment_gateway);

  protected readonly gateways = computed<PaymentIntegrationModel | undefined>(() => {
    const settings = this.settings.isLoaded() ? this.settings.record() : undefined;
    // Until the status has loaded, the settings reply alone decides about GoCardless, so the cards
    // needn't wait for it.
    const status = this.#status.isLoaded() ? this.#status.record() : undefined;
    return settings && status ? withStatus(settings, status, this.#inUse()) : settings;
  });
  /** The GoCardless status is only needed if GoCardless is connected. */
  protected readonly needed = computed(() =>
    this.gateways()?.gocardless.is_connected ? [this.settings, this.#status] : [this.settings],
  );
  protected readonly available = computed(() => {
    const gateways = this.gateways();
    return gateways && availability(gateways, this.#inUse());
  });

  ngOnEnter(): Promise<void> {
    return this.load();
  }

  protected readonly back = (): void => void this.#nav.navigateBack('/setting-menu');

  protected readonly load = async (): Promise<void> => {
    await this.settings.load();
    // The status is of no use without the settings, so it is skipped if they failed. It isn't
    // awaited: load() can resolve while the status is still on its way.
    if (!this.settings.hasFailed()) void this.#status.renew();
  };

  /** Saves options of Debitsuccess, Ezidebit or Paysmart, or disconnects them. */
  protected saveDebits(
    gateway: 'debitsuccess' | 'ezidebit' | 'paysmart',
    record: GatewaySettingModel,
  ): Promise<void> {
    // The methods are picked here and later called detached from the service, so they mustn't rely
    // on being called on it.
    const send = {
      debitsuccess: this.#gateways.saveDebitsuccessSetting,
      ezidebit: this.#gateways.saveEzidebitSetting,
      paysmart: this.#gateways.savePaysmartSetting,
    }[gateway];
    // The user's gateway follows is_connected of the record: a PaySmart record with false leads to
    // null, one with true to 'paysmart'.
    return this.#save({
      send: () => send({ ...record }),
      rule: (payload) => isSaved(payload, gateway),
      user: gatewayFields(record.is_connected ? gateway : null),
    });
  }

  protected disconnectStripe(settings: PaymentIntegrationModel): Promise<void> {
    return this.#save({
      send: this.#gateways.disconnectStripeSetting,
      ok: "You've disconnected your stripe account",
      user: withoutStripe(settings),
    });
  }

  protected saveGocardless({ auto_retry_failed_payment_days: days }: GocardlessSettingModel): Promise<void> {
    // Only the days are sent. The user's record needs no update, as the provider stays the same.
    return this.#save({ send: () => this.#gateways.saveAutoRetryFailedGocardlessSetting(days) });
  }

  protected disconnectGocardless(settings: PaymentIntegrationModel): Promise<void> {
    // The user's fields are worked out before the write, while #inUse() still names the old
    // provider.
    return this.#save({
      send: this.#gateways.disconnectGocardlessSetting,
      ok: "You've disconnected GoCardless",
      ignoresServiceText: true,
      user: withoutGocardless(settings, this.#inUse()),
    });
  }

  protected savePaypal(record: PaypalSettingModel): Promise<void> {
    // Only has_paypal_clientpay changes in the user's record, so the provider in use stays the
    // same and the cards aren't hidden.
    return this.#save({
      send: () => this.#gateways.savePaypalSetting({ ...record }),
      user: { has_paypal_clientpay: record.online_payments },
      staysLoaded: true,
    });
  }

  /** Updates the page and the user's record only after the service has confirmed the change. */
  async #save({ user, staysLoaded, ...write }: Change): Promise<void> {
    const ok = 'Your profile changes were successfully saved';
    // Later keys win, so an ok text from the change replaces the default one.
    if (!(await this.#writes.runWrite({ ok, refused: 'Unable to save your profile', ...write }))) return;
    // The user comes first, because #changeUser() may mark the settings as not loaded and load()
    // then fetches them again.
    await this.#loader.during(async () => {
      if (user) await this.#changeUser(user);
      if (!staysLoaded) await this.load();
    });
    // The page stays open if the reload failed, or if it is no longer on top and going back would
    // affect another page.
    if (this.isOnTop() && !this.settings.hasFailed()) this.back();
  }

  async #changeUser(changes: Partial<UserModel>): Promise<void> {
    const { globalState } = this.#state;
    // Read before the update, as #inUse() follows the user signal and gives the new provider
    // straight after it.
    const previous = this.#inUse();
    // A new object instead of a changed one, as a signal compares by identity and wouldn't notice
    // a change inside the old one.
    globalState.user.update((current) => new UserModel({ ...current, ...changes }));
    this.#storage.setUser(globalState.user());
    // Otherwise the phone's cached record would restore the previous provider.
    await this.#clients.refreshStorageTime(UserModel.USER_LOGINED_CODE);
    if (this.#inUse() === previous) return;
    // Hide the cards until they have reloaded, as they would still show the provider as connected.
    this.settings.isLoaded.set(false);
    await this.#renewClients();
  }

  /** Reloads the clients, whose payment methods and recurring payments at the provider are gone. */
  async #renewClients(): Promise<void> {
    await this.#clients.refreshStorage();
    const { currentItem } = this.#state.of(clientsState);
    const open = currentItem();
    if (!open) return;
    const client = await this.#clients.getByIdAsync(open.id).catch(() => undefined);
    // Compares by identity, so that the answer for one client doesn't replace another one opened
    // during the request. If the request failed, the item held so far is used.
    if (currentItem() === open) this.#clients.refreshCurrentClientManage(client ?? open);
  }

  async #read(): Promise<PaymentIntegrationModel> {
    const [settings, details] = await Promise.all([
      lastValueFrom(this.#gateways.getSetting()),
      lastValueFrom(this.#gateways.getSettingDetails()),
    ]);
    const connections = payloadOf<ServerRecord>(settings);
    // Without success, the options are empty. This still passes if no debit provider is connected;
    // otherwise the next line refuses the reply.
    const options = (payloadOf<ServerRecord>(details)['success'] ?? {}) as ServerRecord;
    if (!isComplete(connections, options)) throw new RefusedRead('');
    return mergeSettings(connections, options);
  }

  /** The reply may contain both the status and an error. */
  async #readStatus(): Promise<ServerRecord> {
    const reply = await lastValueFrom(this.#gateways.getGoCardlessSetting());
    const { payload } = outcome(reply, 'result');
    // Prefers the payload that outcome() finds if it has a status, and otherwise falls back to the
    // payload of the whole reply.
    const status = payload['status'] ? payload : payloadOf<ServerRecord>(reply);
    // An empty status has to fail here, as withStatus() would turn it into a GoCardless account
    // that isn't connected.
    if (Object.keys(status).length === 0) throw new RefusedRead('');
    return status;
  }
}
