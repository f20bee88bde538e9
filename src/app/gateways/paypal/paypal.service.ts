import { Injectable, inject } from '@angular/core';
import { EmptyError, first, lastValueFrom, map } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { outcome } from '@core/data/outcome';
import { type Reply, type ServerRecord, stripData } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { DeviceService } from '@core/device/device.service';
import { PageBrowser } from '@core/device/page-browser';
import { Guard } from '@core/feedback/guard';
import { type CheckoutEnd, CheckoutTrail, type PaypalOrder, checkoutAddress } from './checkout';

const CHECK_PAUSE = 2000;
/** How often to ask again whether an order is paid, by how its checkout has ended. */
const RECHECKS: Readonly<Record<CheckoutEnd, number>> = { paid: 60, closed: 3, left: 0 };

export interface PaypalOutcome {
  readonly type: string;
  readonly orderId?: string;
  /** Only what the service has confirmed is a success. */
  readonly status: 'success' | 'failed' | 'canceled';
  /** The payment has come, but not what it was for: a class may have been cancelled meanwhile. */
  readonly problem?: string;
}

type OrderRequest = ServerRecord & { readonly type: string; readonly name?: string };

/** What the client has read of what they book: of several classes under the id of each. */
interface Seen {
  readonly seen?: object | undefined;
}

/** What the client has seen of something in the store, and the code that they use. */
interface Offer {
  readonly total?: number;
  readonly terms_key?: string;
  /** Whether they had one already, and since when. */
  readonly has_duplicate?: 0 | 1;
  readonly latest?: string;
  readonly discount_id?: string | null;
  readonly discount_code?: string | null;
}

const withDiscount = ({ discount_id, discount_code, ...seen }: Offer) => ({
  ...seen,
  discount_id: discount_id || false,
  discount_code: discount_code || false,
});

const NOT_YET =
  'Your last payment is still being confirmed. Please wait until you have heard of it before you pay again.';

/**
 * Lets a client pay with PayPal. Every payment resolves to what came of it, which can take minutes; another one that is
 * begun meanwhile comes to nothing, so that nobody takes the word of the first one for the second.
 */
@Injectable({ providedIn: 'root' })
export class PaypalService extends BaseDataService {
  readonly #browser = inject(PageBrowser);
  readonly #checkouts = new Guard();
  readonly #device = inject(DeviceService);
  readonly #writes = inject(WriteService);
  /** There is an order of the checkout that runs: what is tapped now is no second tap for the same. */
  #isOrdered = false;
  /** Why the payment of the checkout that runs hasn't bought what it was for. */
  #problem = '';

  readonly productPayment = ({ product_id, ...offer }: Offer & { readonly product_id: string }) =>
    this.setupOrder({ product_id, ...withDiscount(offer), type: ServiceConstants.PRODUCT_TYPE });
  readonly packagePayment = ({ package_id, ...offer }: Offer & { readonly package_id: string }) =>
    this.setupOrder({ package_id, ...withDiscount(offer), type: ServiceConstants.PACKAGE_TYPE });
  /** `newest_payment` is the newest one that the client has seen. */
  readonly paynowPayment = ({
    name,
    ...payment
  }: {
    readonly name?: string;
    readonly amount: number | string;
    readonly newest_payment?: string;
  }) => this.setupOrder({ name: name || 'Payment Online', type: 'paynow', ...payment });
  readonly classPayment = ({ bookClassId, ...seen }: Seen & { readonly bookClassId: string }) =>
    this.setupOrder({ type: 'class', book_class_id: bookClassId, ...seen });
  readonly sessionPayment = ({ bookSessionData, ...seen }: Seen & { readonly bookSessionData: object }) =>
    this.setupOrder({ type: 'session', book_session_data: bookSessionData, ...seen });
  readonly mutilclassPayment = ({
    bookClassIds,
    ...seen
  }: Seen & { readonly bookClassIds: readonly string[] }) =>
    this.setupOrder({ type: 'mutilclass', booked_classes_ids: bookClassIds.join(','), ...seen });

  async setupOrder(request: OrderRequest): Promise<PaypalOutcome | undefined> {
    const end = await this.#checkouts.run(() => this.#checkOut(request));
    if (end) return end;
    // A window may have been prepared for this one already.
    this.#browser.giveUp();
    if (this.#isOrdered) this.toast.danger(NOT_YET);
    return undefined;
  }

  /** Whether the service knows that the order is paid. */
  async paypalCheckPay(order_id: string): Promise<boolean> {
    const reply = await this.#send(Gateway.PAYPAL_CHECK_PAY_REQUEST, order_id);
    const { done, payload } = outcome(reply, 'result');
    this.#problem = String(payload['problem'] ?? '');
    return done && Boolean(stripData(reply, reply.message, false));
  }

  /** Whether the order is off. One that has been paid stays. */
  async paypalCancelOrder(order_id: string): Promise<boolean> {
    return outcome(await this.#send(Gateway.PAYPAL_CANCEL_ORDER_REQUEST, order_id), 'result').done;
  }

  /** PayPal tells the service of a payment when it likes: waits until it has, two minutes at most. */
  async checkPayment(order_id: string, mostRechecks = RECHECKS.paid): Promise<boolean> {
    let sign: string | undefined;
    try {
      for (let rechecks = 0; ; rechecks++) {
        if (await this.paypalCheckPay(order_id).catch(unlessOver(false))) return true;
        if (rechecks === mostRechecks) return false;
        sign ??= this.toast.loading('Confirming your payment…');
        await new Promise((done) => setTimeout(done, CHECK_PAUSE));
      }
    } finally {
      if (sign) this.toast.hide(sign);
    }
  }

  async #checkOut(request: OrderRequest): Promise<PaypalOutcome> {
    const { type, name } = request;
    this.#browser.prepare();
    const order = (await this.#writes.runWrite({
      send: () => this.hapiSet(Gateway.PAYPAL_SETUP_ORDER_REQUEST, request),
      rule: ({ order_id, amount }) => Boolean(order_id) && Number(amount) > 0,
    })) as PaypalOrder | null;
    if (!order) {
      this.#browser.giveUp();
      return { type, status: 'failed' };
    }

    const orderId = order.order_id;
    this.#isOrdered = true;
    const status = await this.#settle(orderId, await this.#showCheckout(order, name)).finally(
      () => (this.#isOrdered = false),
    );
    return {
      type,
      orderId,
      status,
      ...(status === 'success' && this.#problem && { problem: this.#problem }),
    };
  }

  async #settle(orderId: string, end: CheckoutEnd): Promise<PaypalOutcome['status']> {
    if (await this.checkPayment(orderId, RECHECKS[end])) return 'success';
    if (end === 'paid') return 'failed';
    const isOff = await this.paypalCancelOrder(orderId).catch(unlessOver(true));
    // What can't be cancelled has been paid, and only the word of it is late.
    return isOff ? 'canceled' : this.#settle(orderId, 'paid');
  }

  async #showCheckout(order: PaypalOrder, name?: string): Promise<CheckoutEnd> {
    const { isIOS } = await this.#device.getInfo();
    const trail = new CheckoutTrail(order, isIOS);
    const shown = { header: 'Pay with PayPal', page: "PayPal's page" };
    const end = this.#browser.watch(checkoutAddress(order, name), shown).pipe(
      map((address) => trail.follow(address)),
      first((found) => found !== undefined, undefined),
    );
    try {
      return (await lastValueFrom(end)) ?? trail.close();
    } catch {
      return 'left';
    }
  }

  /** Rejects without a word when the session is over: nobody waits for the answer any more. */
  async #send(code: string, order_id: string): Promise<Reply> {
    const reply = await lastValueFrom(this.hapiSet(code, { order_id }));
    if (outcome(reply).ended) throw new EmptyError();
    return reply;
  }
}

/** What to go on with when a request has failed. */
const unlessOver = (otherwise: boolean) => (error: unknown) => {
  if (error instanceof EmptyError) throw error;
  return otherwise;
};
