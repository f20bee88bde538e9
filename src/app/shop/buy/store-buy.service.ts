import { Injectable, inject } from '@angular/core';
import { lastValueFrom, tap } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { PageBrowser } from '@core/device/page-browser';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { newKey } from '@core/records/new-key';
import { StateService } from '@core/state/state.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import type { StoreItem } from '../store-item.model';
import { StoreService } from '../store.service';
import { type Payer, buyFlowFor } from './buy-flow';
import {
  type Consent,
  type LastPurchase,
  confirmationQuestion,
  duplicateQuestion,
  toBuyItem,
} from './purchase';

/**
 * The result of a tap on "Buy". Reload the item after 'refused', as it may have changed. 'left' means that the client
 * cancelled, or that no reply arrived.
 */
export type BuyResult = 'bought' | 'refused' | 'left';

const UNCONFIRMED =
  "Your payment hasn't been confirmed yet. Please check your purchases before you pay again.";

type DuplicateCheck = Pick<Consent, 'has_duplicate' | 'latest'>;

/** Buys an item from the store with the client's payment method. */
@Injectable({ providedIn: 'root' })
export class StoreBuyService {
  readonly #alert = inject(AlertService);
  readonly #browser = inject(PageBrowser);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #paypal = inject(PaypalService);
  readonly #price = inject(PricePipe);
  readonly #state = inject(StateService);
  readonly #store = inject(StoreService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  /**
   * Purchases, by item, that may have succeeded although no reply arrived. The next attempt uses the same key, so that the
   * item is bought only once.
   */
  readonly #unanswered = new Map<string, Consent>();

  get payer(): Payer {
    return {
      settings: this.#store.storeSettings,
      gateway: this.#state.globalState.user().payment_gateway ?? '',
    };
  }

  /** Reload the store just before calling this, as it uses the latest settings. */
  async onBuy(item: StoreItem, isPaypal = false): Promise<BuyResult> {
    const page = location.pathname;
    const result = await this.#buy(item, isPaypal);
    if (result !== 'bought') return result;
    this.#unanswered.delete(idOf(item));
    this.#toast.info(`${typeName(item)} has been bought successfully`);
    // Don't navigate if the client has already left the page.
    if (location.pathname === page) this.#store.onBackRouteAfterBuy(item.type);
    else this.#store.markPurchase();
    return result;
  }

  async #buy(item: StoreItem, isPaypal: boolean): Promise<BuyResult> {
    const flow = buyFlowFor(item, this.payer, isPaypal);
    const duplicate = flow.asksAboutDuplicate ? await this.#confirmDuplicate(item) : {};
    if (!duplicate) return 'left';
    if (flow.asksForMethod) {
      const result = await this.#buyByForm(item, duplicate, false);
      if (result) return result;
    }
    if (flow.asksToConfirm && !(await this.#isConfirmed(item, flow.by === 'paypal'))) return 'left';
    if (flow.by === 'paypal') return this.#payWithPaypal(item, duplicate);
    if (flow.by === 'paysmart') {
      const result = await this.#buyByForm(item, duplicate, true);
      if (result) return result;
    }
    return this.#request(item, duplicate);
  }

  /** Returns null if a payment method was stored but the item still has to be bought. */
  async #buyByForm(
    item: StoreItem,
    duplicate: DuplicateCheck,
    isPaysmart: boolean,
  ): Promise<BuyResult | null> {
    const outcome = await this.#gateway.openClientPay(
      toBuyItem(item, this.#consentTo(item, duplicate), isPaysmart),
      isPaysmart,
    );
    if (outcome) return outcome === 'purchased' ? 'bought' : null;
    // The purchase may have succeeded before the client closed the form, if the reply was lost.
    this.#store.markPurchase();
    return 'left';
  }

  /** Asks before buying an item that the client already has. Returns null if they don't want another one. */
  async #confirmDuplicate(item: StoreItem): Promise<DuplicateCheck | null> {
    const { has_duplicate, ...last } = await this.#loader.duringVisit(async () =>
      payloadOf<LastPurchase & { readonly has_duplicate?: unknown }>(
        await lastValueFrom(this.#store.checkDuplicateItem(item)),
      ),
    );
    if (!has_duplicate) return { has_duplicate: 0 };
    const question = duplicateQuestion(item, last, this.#unanswered.get(idOf(item)));
    if ((await this.#alert.ask(question)) !== 'yes') return null;
    this.#unanswered.delete(idOf(item));
    return { has_duplicate: 1, ...(last.latest && { latest: last.latest }) };
  }

  async #isConfirmed(item: StoreItem, isPaypal: boolean): Promise<boolean> {
    const message = confirmationQuestion(item, (amount) => this.#price.transform(amount));
    const inTap = isPaypal ? this.#browser.prepare : undefined;
    return (await this.#alert.ask({ header: 'Payment confirmation', message, inTap })) === 'yes';
  }

  async #payWithPaypal(item: StoreItem, duplicate: DuplicateCheck): Promise<BuyResult> {
    const { id, total, terms_key, discountId: discount_id, promoCode: discount_code } = item;
    const offer = {
      ...duplicate,
      total,
      terms_key,
      discount_id,
      discount_code: discount_id && discount_code,
    };
    const result =
      item.type === 'product'
        ? await this.#paypal.productPayment({ product_id: id, ...offer })
        : await this.#paypal.packagePayment({ package_id: id, ...offer });
    if (!result) return 'left';
    // Without an order, the client has already seen an error message.
    if (!result.orderId) return 'refused';
    if (result.status === 'success' && !result.problem) return 'bought';
    // The payment may still be confirmed later.
    this.#store.markPurchase();
    const isCanceled = result.status === 'canceled';
    const failure = result.problem || `Unable to buy ${item.type}. ${UNCONFIRMED}`;
    this.#toast.danger(isCanceled ? 'Payment is canceled' : failure);
    return isCanceled ? 'left' : 'refused';
  }

  async #request(item: StoreItem, duplicate: DuplicateCheck): Promise<BuyResult> {
    let isAnswered = false;
    const bought = await this.#writes.runWrite({
      send: () =>
        this.#store.buyItem(item, this.#consentTo(item, duplicate)).pipe(tap(() => (isAnswered = true))),
      refused: `Unable to buy ${item.type}`,
    });
    if (bought) return 'bought';
    if (isAnswered) return 'refused';
    // The purchase may have succeeded although no reply arrived.
    this.#store.markPurchase();
    return 'left';
  }

  #consentTo(item: StoreItem, duplicate: DuplicateCheck = {}): Consent {
    const { purchase_key } = this.#unanswered.get(idOf(item)) ?? { purchase_key: newKey() };
    const consent = { purchase_key, ...duplicate };
    this.#unanswered.set(idOf(item), consent);
    return consent;
  }
}

/** Ids are only unique within a type. */
const idOf = ({ type, id }: StoreItem) => `${type} ${id}`;

/** "Package" */
const typeName = ({ type }: StoreItem) => type.charAt(0).toUpperCase() + type.slice(1);
