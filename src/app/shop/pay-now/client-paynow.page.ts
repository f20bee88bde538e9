/*
 * Takes an amount from a number pad and pays it with the stored payment method or through PayPal.
 * Entering the page checks the session and loads the payment options, from which the tiles and the
 * pay button are computed. Paying checks the amount, lets the button's rule or the client choose
 * the way, and adds a payment method first if none is stored. Both ways of paying end in #finish,
 * which marks the money as changed and then leaves the page or reloads the options. The amount and
 * its payment key are always set together.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { closeCircleOutline, informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { formatMoney, readNumber } from '@core/records/money';
import { newKey } from '@core/records/new-key';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionStart } from '@core/session/session-start';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { NavService } from '@core/utilities/nav.service';
import type { MoneyTile } from '@app/finances/money-tiles';
import { MoneyTilesComponent } from '@app/finances/money-tiles.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import { paymentMethodLabel } from '../client-finances.model';
import { ClientFinancesService } from '../client-finances.service';
import { toFinances } from '../to-finances';
import { isPayable } from './minimum-payment';
import { overpaymentNote, payButton, appendKey } from './pay-now';
import { PaynowOnlineMethodsPopover } from './paynow-online-methods-popover.component';

// Registers the icons by name, which has to happen before the template can show them.
addIcons({ closeCircleOutline, informationCircleOutline });

const PAID = 'Payment processed successfully';
const FAILED = 'Payment failed';
/** Amounts of this length or longer are shown in a smaller font. */
const LONG = 9;

/** Lets a client pay the business any amount. Emails link to this page, so it may open without a session. */
@Component({
  selector: 'app-client-paynow-page',
  imports: [
    IonContent,
    IonIcon,
    MoneyTilesComponent,
    PageHeaderComponent,
    PullToRefreshComponent,
    RetryComponent,
    SafePipe,
    SaveFooterComponent,
  ],
  templateUrl: './client-paynow.page.html',
  styleUrl: './client-paynow.page.css',
})
export default class ClientPaynowPage extends BasePage {
  readonly #alert = inject(AlertService);
  readonly #authentication = inject(AuthenticationService);
  readonly #business = inject(BusinessService);
  readonly #finances = inject(ClientFinancesService);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #paypal = inject(PaypalService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #start = inject(SessionStart);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);

  protected readonly LONG = LONG;
  protected readonly keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0'];
  protected readonly back = toFinances();
  protected readonly amount = signal('0');
  /** Identifies the payment. It changes with the amount, so that trying again after a lost reply doesn't pay twice. */
  readonly #key = signal(newKey());

  /**
   * The three requests run together, and one failure fails the whole record. The settings aren't
   * part of the result, because the button reads them from the global state.
   */
  protected readonly options = new OneRecord('payment options', async () => {
    const [online, method] = await Promise.all([
      lastValueFrom(this.#finances.getPaymentOnline()),
      lastValueFrom(this.#finances.getPaymentMethods()),
      this.#users.refreshClientSettings(),
    ]);
    return { online, method };
  });
  protected readonly online = computed(() => this.options.record()?.online);
  readonly #hasStored = computed(() => {
    const { card_data, bank_account_data } = this.options.record()?.method ?? {};
    return Boolean(card_data || bank_account_data);
  });
  readonly #method = computed(() =>
    paymentMethodLabel(this.options.record()?.method ?? {}, this.#business.getMethodTypeByUser()),
  );
  /**
   * Until the options have loaded, both ways of paying count as not allowed. Being computed, the
   * button adapts once the options or the settings change.
   */
  protected readonly button = computed(() =>
    payButton({
      online: this.online() ?? { allow_clientpay_payments: false, allow_paypal_payments: false },
      isOneOffByPaypal: Boolean(this.#state.globalState.clientSettings().clientpay_onceoff_allowed),
      isPaysmart: this.#business.isIncludePaysmart(),
      method: this.#method(),
    }),
  );
  /**
   * Without an amount due there are no tiles at all, which covers the time before the options
   * load. An amount of 0 is shown without a tint, and the third tile appears only if something is
   * on its way.
   */
  protected readonly tiles = computed((): readonly MoneyTile[] => {
    const { amountdue, amountcredit, on_its_way, currsign } = this.online() ?? {};
    if (amountdue === undefined) return [];
    const price = (amount: unknown) => formatMoney(currsign, amount);
    return [
      {
        label: 'Amount due',
        amount: price(amountdue),
        icon: 'wallet-outline',
        tint: readNumber(amountdue) > 0 ? 'due' : undefined,
      },
      {
        label: 'In credit',
        amount: price(amountcredit),
        icon: 'add-circle-outline',
        tint: readNumber(amountcredit) > 0 ? 'in' : undefined,
      },
      ...(on_its_way
        ? [{ label: 'On its way', amount: price(on_its_way), icon: 'card-outline' } as const]
        : []),
    ];
  });

  constructor() {
    super();
    // Reloads on return only after a first successful load, so it doesn't compete with the load
    // that ngOnEnter starts.
    this.reloadOnReturn(() => this.options.isLoaded() && this.options.reloadQuietly());
  }

  /**
   * The wanted page must be set before the session check, as #signIn leaves this page. It is
   * cleared only after the options have loaded, so it is still set if a failed load leads to
   * another sign-in.
   */
  async ngOnEnter(): Promise<void> {
    // Emails are often older than the session, so return here after signing in.
    this.#start.wantedPage.set('/client-finances-paynow');
    if (!this.#authentication.isUserLogined()) return this.#signIn();
    this.#setAmount('0');
    await this.#loader.during(this.options.load);
    if (!this.options.hasFailed()) this.#start.wantedPage.set(null);
  }

  async #signIn(): Promise<void> {
    // A remembered user goes to a page of their own instead of the full login. Replacing the
    // address keeps this page from staying in the history behind the sign-in.
    const page = this.#authentication.isRememberUser() ? 'remembers' : 'login';
    await this.#nav.navigateRoot(`/authentication-${page}`, { replaceUrl: true });
  }

  /**
   * The amount stays text while it is typed, because a number couldn't hold an unfinished entry
   * such as "1." or "0.".
   */
  protected press(key: string): void {
    this.#setAmount(appendKey(this.amount(), key));
  }

  protected clear(): void {
    this.#setAmount('0');
  }

  /**
   * The only place that changes the amount. Setting the signal directly would keep the old key,
   * and a different payment would then carry the key of the previous one.
   */
  #setAmount(amount: string): void {
    this.amount.set(amount);
    this.#key.set(newKey());
  }

  /**
   * Amounts below 1 stop here: "0.99" is refused and "1" passes. If the button allows no way of
   * paying, or the client closes the choice, neither branch matches and nothing happens.
   */
  protected readonly onPayNow = async (): Promise<void> => {
    if (!isPayable(this.amount())) return this.#toast.danger('Amount must be above 0');
    const { by } = this.button();
    const method = by === 'choice' ? await this.#chooseMethod() : by;
    if (method === 'paypal') await this.#payWithPaypal();
    else if (method === 'method') await (this.#hasStored() ? this.#pay() : this.#setUpMethod());
  };

  #chooseMethod() {
    return this.#modal.openModal(PaynowOnlineMethodsPopover, { method: this.#method() }, 'modal-popup');
  }

  /**
   * Asks for confirmation and then sends the payment. The amount is read once, before the
   * question, so the message, the note about overpaying and the request all use the same value.
   */
  async #pay(): Promise<void> {
    const { currsign, newest_payment, amountdue } = this.online() ?? {};
    const amount = this.amount();
    const price = (value: number) => formatMoney(currsign, value);
    const answer = await this.#alert.ask({
      header: 'Payment confirmation',
      message:
        markup`You are about to process a payment of ${price(Number(amount))}.<br/>${overpaymentNote(amount, amountdue, price)}` +
        "This payment will be processed as soon as you click 'Yes'. Are you sure you want to proceed?",
    });
    if (answer === 'no') this.#toast.danger(FAILED);
    const paid =
      answer === 'yes' &&
      (await this.#writes.runWrite({
        adds: 'payment',
        // The key is read, not created, here. If the reply to a payment of 20 is lost, the amount
        // and key both stay, and a second try sends the same key.
        send: () => this.#finances.saveClientPayment({ amount, payment_key: this.#key(), newest_payment }),
        ok: PAID,
        refused: FAILED,
      }));
    // Also runs after the client declines. The amount then stays, and the options are loaded
    // again.
    await this.#finish(Boolean(paid));
  }

  /**
   * Lets the client add a payment method and then carries on with the payment they started. #pay
   * still asks for confirmation, so adding a method alone takes no money.
   */
  async #setUpMethod(): Promise<void> {
    const { payment_gateway, disallow_register_payment_info_without_purchases: isForPurchases } =
      this.#state.globalState.user();
    // Without a gateway there is nowhere to store a method, and some users may add one only while
    // buying something. Both get an explanation instead of the form.
    if (!payment_gateway || isForPurchases) {
      await this.#alert.info(
        'You can enter payment details only for purchases in online store.',
        'Add payment method',
      );
      return;
    }
    // Stop if no method was added or if the client has moved to another page, so the confirmation
    // doesn't appear over something else.
    if (!(await this.#gateway.openClientPay()) || !this.isOnTop()) return;
    // Load again before paying, as #pay takes the currency, the amount due and the newest payment
    // from these options.
    await this.#loader.during(this.options.load);
    await this.#pay();
  }

  async #payWithPaypal(): Promise<void> {
    const { newest_payment } = this.online() ?? {};
    const result = await this.#paypal.paynowPayment({ amount: this.amount(), newest_payment });
    // No result means that there is nothing to report, so the amount stays and the balance isn't
    // reloaded.
    if (!result) return;
    const isPaid = result.status === 'success';
    if (isPaid) this.#toast.info(PAID);
    // Without an order, the client has already seen an error message.
    else if (result.orderId) this.#toast.danger(`Payment ${result.status}`);
    await this.#finish(isPaid);
  }

  /** Updates the balance even after a failure, as the payment may have succeeded although no reply arrived. */
  async #finish(isPaid: boolean): Promise<void> {
    // Comes before the check for the top page, so the change is recorded even if the client has
    // already left.
    this.#state.markMoneyChanged();
    // Resetting the amount also draws a new key, so a later payment of the same amount counts as a
    // new one.
    if (isPaid) this.#setAmount('0');
    if (!this.isOnTop()) return;
    // After a payment the client goes back. Otherwise they stay with their amount and see the
    // latest balance.
    if (isPaid) await this.back();
    else await this.options.load();
  }
}
