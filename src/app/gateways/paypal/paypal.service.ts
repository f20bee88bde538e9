import { Injectable, inject } from '@angular/core';
import { EmptyError, first, lastValueFrom, map } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { outcome } from '@core/data/outcome';
import { type Reply, type ServerRecord, stripData } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { DeviceService } from '@core/device/device.service';
import { PageBrowser } from '@core/device/page-browser';
import { Guard } from '@core/feedback/guard';
import { type CheckoutResult, CheckoutTracker, type PaypalOrder, checkoutAddress } from './checkout';

const CHECK_PAUSE = 2000;
/** How many more times to check whether an order was paid, by the result of its checkout. */
const RECHECKS: Readonly<Record<CheckoutResult, number>> = { paid: 60, closed: 3, left: 0 };

export interface PaypalOutcome {
  readonly type: string;
  readonly orderId?: string;
  /** `success` only if the service has confirmed the payment. */
  readonly status: 'success' | 'failed' | 'canceled';
  /** Set if the payment succeeded but the purchase failed, e.g. because a class was cancelled. */
  readonly problem?: string;
}

type OrderRequest = ServerRecord & { readonly type: string; readonly name?: string };

/** The terms that the client has seen for a booking. For several classes, keyed by their ids. */
interface Seen {
  readonly seen?: object | undefined;
}

/** The price and terms that the client has seen for a store item, and their discount code. */
interface Offer {
  readonly total?: number;
  readonly terms_key?: string;
  /** Whether the client already had this item, and when they last got it. */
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

const STILL_CONFIRMING =
  "Your last payment is still being confirmed. Please wait until that's done before you pay again.";

/**
 * Lets a client pay with PayPal. Each payment resolves to its outcome, which can take minutes. Another payment started
 * before that resolves to undefined, so that it can't be mistaken for the first one.
 */
@Injectable({ providedIn: 'root' })
export class PaypalService extends BaseDataService {
  readonly #browser = inject(PageBrowser);
  readonly #checkouts = new Guard();
  readonly #device = inject(DeviceService);
  readonly #writes = inject(WriteService);
  /** Whether the current checkout has an order. Until then, another tap counts as a double tap and shows no message. */
  #isOrdered = false;
  /** Why the current payment succeeded but the purchase failed, or "". */
  #problem = '';

  readonly productPayment = ({ product_id, ...offer }: Offer & { readonly product_id: string }) =>
    this.setupOrder({ product_id, ...withDiscount(offer), type: ServiceConstants.PRODUCT_TYPE });
  readonly packagePayment = ({ package_id, ...offer }: Offer & { readonly package_id: string }) =>
    this.setupOrder({ package_id, ...withDiscount(offer), type: ServiceConstants.PACKAGE_TYPE });
  /** `newest_payment` is the latest payment the client has seen. */
  readonly paynowPayment = ({
    name,
    ...payment
  }: {
    readonly name?: string;
    readonly amount: number | string;
    readonly newest_payment?: string;
  }) => this.setupOrder({ name: name || 'Payment Online', type: 'paynow', ...payment });
  readonly classPayment = (
    { bookClassId, ...seen }: Seen & { readonly bookClassId: string },
    questionIn?: Write['questionIn'],
  ) => this.setupOrder({ type: 'class', book_class_id: bookClassId, ...seen }, questionIn);
  readonly sessionPayment = (
    { bookSessionData, ...seen }: Seen & { readonly bookSessionData: object },
    questionIn: Write['questionIn'],
  ) => this.setupOrder({ type: 'session', book_session_data: bookSessionData, ...seen }, questionIn);
  readonly mutilclassPayment = (
    { bookClassIds, ...seen }: Seen & { readonly bookClassIds: readonly string[] },
    questionIn?: Write['questionIn'],
  ) =>
    this.setupOrder({ type: 'mutilclass', booked_classes_ids: bookClassIds.join(','), ...seen }, questionIn);

  /** `questionIn` returns the question that the service asks before it accepts the order, if any. */
  async setupOrder(
    request: OrderRequest,
    questionIn?: Write['questionIn'],
  ): Promise<PaypalOutcome | undefined> {
    const result = await this.#checkouts.run(() => this.#checkOut(request, questionIn));
    if (result) return result;
    // Close the window that may have been opened for this payment.
    this.#browser.giveUp();
    if (this.#isOrdered) this.toast.danger(STILL_CONFIRMING);
    return undefined;
  }

  /** Whether the service has confirmed the payment. */
  async paypalCheckPay(order_id: string): Promise<boolean> {
    const reply = await this.#send(Gateway.PAYPAL_CHECK_PAY_REQUEST, order_id);
    const { done, payload } = outcome(reply, 'result');
    this.#problem = String(payload['problem'] ?? '');
    return done && Boolean(stripData(reply, reply.message, false));
  }

  /** Whether the order was cancelled. Paid orders can't be. */
  async paypalCancelOrder(order_id: string): Promise<boolean> {
    return outcome(await this.#send(Gateway.PAYPAL_CANCEL_ORDER_REQUEST, order_id), 'result').done;
  }

  /** Waits for up to two minutes until PayPal has notified the service of the payment. */
  async checkPayment(order_id: string, maxRechecks = RECHECKS.paid): Promise<boolean> {
    let message: string | undefined;
    try {
      for (let rechecks = 0; ; rechecks++) {
        if (await this.paypalCheckPay(order_id).catch(unlessSessionEnded(false))) return true;
        if (rechecks === maxRechecks) return false;
        message ??= this.toast.loading('Confirming your payment…');
        await new Promise((done) => setTimeout(done, CHECK_PAUSE));
      }
    } finally {
      if (message) this.toast.hide(message);
    }
  }

  async #checkOut(request: OrderRequest, questionIn: Write['questionIn']): Promise<PaypalOutcome> {
    const { type, name } = request;
    this.#browser.prepare();
    const order = (await this.#writes.runWrite({
      send: (answers) => this.hapiSet(Gateway.PAYPAL_SETUP_ORDER_REQUEST, { ...request, ...answers }),
      questionIn: (payload) => {
        const question = questionIn?.(payload);
        if (!question) return null;
        // The empty window would cover the question.
        this.#browser.giveUp();
        return { ...question, inTap: this.#browser.prepare };
      },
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

  async #settle(orderId: string, result: CheckoutResult): Promise<PaypalOutcome['status']> {
    if (await this.checkPayment(orderId, RECHECKS[result])) return 'success';
    if (result === 'paid') return 'failed';
    const isCancelled = await this.paypalCancelOrder(orderId).catch(unlessSessionEnded(true));
    // An order that can't be cancelled has been paid, so wait for PayPal's notification.
    return isCancelled ? 'canceled' : this.#settle(orderId, 'paid');
  }

  async #showCheckout(order: PaypalOrder, name?: string): Promise<CheckoutResult> {
    const { isIOS } = await this.#device.getInfo();
    const tracker = new CheckoutTracker(order, isIOS);
    const shown = { header: 'Pay with PayPal', page: "PayPal's page" };
    const result = this.#browser.watch(checkoutAddress(order, name), shown).pipe(
      map((address) => tracker.track(address)),
      first((found) => found !== undefined, undefined),
    );
    try {
      return (await lastValueFrom(result)) ?? tracker.close();
    } catch {
      return 'left';
    }
  }

  /** Rejects without a message if the session has ended. */
  async #send(code: string, order_id: string): Promise<Reply> {
    const reply = await lastValueFrom(this.hapiSet(code, { order_id }));
    if (outcome(reply).ended) throw new EmptyError();
    return reply;
  }
}

/** Returns `fallback` if a request failed, unless the session has ended. */
const unlessSessionEnded = (fallback: boolean) => (error: unknown) => {
  if (error instanceof EmptyError) throw error;
  return fallback;
};
