import { Injectable, inject } from '@angular/core';
import { lastValueFrom, tap } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { PageBrowser } from '@core/device/page-browser';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { markup } from '@core/records/markup';
import { newKey } from '@core/records/new-key';
import { StateService } from '@core/state/state.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import type { StoreItem } from '../store-item.model';
import { StoreService } from '../store.service';
import { type Payer, buyFlowFor } from './buy-flow';
import { type Yes, questionAbout, toBuyItem } from './purchase';

/** What came of a tap on "Buy". After a refusal the item may be another by now. */
export type BuyEnd = 'bought' | 'refused' | 'left';

const UNCONFIRMED =
  'Your payment has not been confirmed yet: please look at your purchases before you pay again.';

type Had = Pick<Yes, 'has_duplicate' | 'latest'>;

/** Buys what a client has chosen in the store, by the way to pay that is theirs, and leads on from there. */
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
   * By item, the yes that may have been heard although no answer came. The next try goes by the same name, so that it is
   * bought once.
   */
  readonly #unanswered = new Map<string, Yes>();

  get payer(): Payer {
    return {
      settings: this.#store.storeSettings,
      gateway: this.#state.globalState.user().payment_gateway ?? '',
    };
  }

  /** Goes by what the store has said last: read it just before. */
  async onBuy(item: StoreItem, isPaypal = false): Promise<BuyEnd> {
    const page = location.pathname;
    const end = await this.#buy(item, isPaypal);
    if (end !== 'bought') return end;
    this.#unanswered.delete(idOf(item));
    this.#toast.info(`${nameOf(item)} has been bought successfully`);
    // The client may have gone elsewhere meanwhile.
    if (location.pathname === page) this.#store.onBackRouteAfterBuy(item.type);
    else this.#store.markPurchase();
    return end;
  }

  async #buy(item: StoreItem, isPaypal: boolean): Promise<BuyEnd> {
    const road = buyFlowFor(item, this.payer, isPaypal);
    if (road.asksForMethod) {
      const end = await this.#buyByForm(item, {}, false);
      if (end) return end;
    }
    const had = road.asksWhetherAgain ? await this.#askWhetherAgain(item) : {};
    if (!had) return 'left';
    if (road.asksToConfirm && !(await this.#isConfirmed(item, road.by === 'paypal'))) return 'left';
    if (road.by === 'paypal') return this.#payWithPaypal(item, had);
    if (road.by === 'paysmart') {
      const end = await this.#buyByForm(item, had, true);
      if (end) return end;
    }
    return this.#request(item, had);
  }

  /** Resolves to nothing when the client has a way to pay, and the item is still to be bought. */
  async #buyByForm(item: StoreItem, had: Had, isPaysmart: boolean): Promise<BuyEnd | null> {
    const way = await this.#gateway.openClientPay(
      toBuyItem(item, this.#yesTo(item, had), isPaysmart),
      isPaysmart,
    );
    if (way) return way === 'purchased' ? 'bought' : null;
    // The form may have been left after an answer that was lost.
    this.#store.markPurchase();
    return 'left';
  }

  /**
   * Whether the client had one already; nothing when they want no other. Who buys the same again and again only sees by its
   * time that this one has been bought: by a try whose answer was lost, or by somebody else of the family.
   */
  async #askWhetherAgain(item: StoreItem): Promise<Had | null> {
    const { has_duplicate, latest } = await this.#loader.duringVisit(async () =>
      payloadOf<{ readonly has_duplicate?: unknown; readonly latest?: string }>(
        await lastValueFrom(this.#store.checkDuplicateItem(item)),
      ),
    );
    if (!has_duplicate) return { has_duplicate: 0 };
    const time = latest && format('d MMMM yyyy, h:mm a', latest, DATE_TIME_PATTERN);
    const tried = this.#unanswered.get(idOf(item));
    const message = [
      markup`It looks like you already have this ${item.type} assigned: "${item.name}"`,
      time && `You got the latest one on <b>${time}</b>.`,
      'Are you sure you wish to purchase another one?',
    ]
      .filter(Boolean)
      .join('<br/>');
    // Whoever said yes to that before the answer got lost would do so again, and pay twice.
    const isSince = time && tried?.has_duplicate !== undefined && latest !== tried.latest;
    const sold = {
      header: 'Bought already',
      message: markup`"${item.name}" was bought on <b>${time}</b>. Do you want to pay for another one?`,
      yes: 'Buy another',
    };
    if ((await this.#alert.ask(isSince ? sold : { message })) !== 'yes') return null;
    this.#unanswered.delete(idOf(item));
    return { has_duplicate: 1, ...(latest && { latest }) };
  }

  async #isConfirmed(item: StoreItem, isPaypal: boolean): Promise<boolean> {
    const message = questionAbout(item, (amount) => this.#price.transform(amount));
    const inTap = isPaypal ? this.#browser.prepare : undefined;
    return (await this.#alert.ask({ header: 'Payment confirmation', message, inTap })) === 'yes';
  }

  async #payWithPaypal(item: StoreItem, had: Had): Promise<BuyEnd> {
    const { id, total, terms_key, discountId: discount_id, promoCode: discount_code } = item;
    const offer = { ...had, total, terms_key, discount_id, discount_code: discount_id && discount_code };
    const end =
      item.type === 'product'
        ? await this.#paypal.productPayment({ product_id: id, ...offer })
        : await this.#paypal.packagePayment({ package_id: id, ...offer });
    if (!end) return 'left';
    // Without an order the client has been told why.
    if (!end.orderId) return 'refused';
    if (end.status === 'success' && !end.problem) return 'bought';
    // The service may yet hear of the payment.
    this.#store.markPurchase();
    const isCanceled = end.status === 'canceled';
    const failure = end.problem || `Unable to buy ${item.type}. ${UNCONFIRMED}`;
    this.#toast.danger(isCanceled ? 'Payment is canceled' : failure);
    return isCanceled ? 'left' : 'refused';
  }

  async #request(item: StoreItem, had: Had): Promise<BuyEnd> {
    let isAnswered = false;
    const bought = await this.#writes.runWrite({
      send: () => this.#store.buyItem(item, this.#yesTo(item, had)).pipe(tap(() => (isAnswered = true))),
      refused: `Unable to buy ${item.type}`,
    });
    if (bought) return 'bought';
    if (isAnswered) return 'refused';
    // It may have been bought all the same.
    this.#store.markPurchase();
    return 'left';
  }

  #yesTo(item: StoreItem, had: Had = {}): Yes {
    const { purchase_key } = this.#unanswered.get(idOf(item)) ?? { purchase_key: newKey() };
    const yes = { purchase_key, ...had };
    this.#unanswered.set(idOf(item), yes);
    return yes;
  }
}

/** A package may have the number of a product. */
const idOf = ({ type, id }: StoreItem) => `${type} ${id}`;

/** "Package" */
const nameOf = ({ type }: StoreItem) => type.charAt(0).toUpperCase() + type.slice(1);
