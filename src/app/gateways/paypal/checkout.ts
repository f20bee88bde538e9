import { environment } from '@environment';

/** An order created by the service. */
export interface PaypalOrder {
  readonly order_id: string;
  readonly amount: number | string;
  readonly currency: string;
  readonly return_url: string;
  readonly cancel_url: string;
  /** The business's PayPal account. */
  readonly paypal_email: string;
}

const CHECKOUT = `${environment.PAYPAL_URL}/cgi-bin/webscr?`;

/** PayPal notifies the service of the payment at `notify_url`. */
export function checkoutAddress(order: PaypalOrder, name?: string): string {
  const fields = {
    no_note: 1,
    no_shipping: 1,
    cmd: '_xclick',
    amount: order.amount,
    currency_code: order.currency,
    return: order.return_url,
    cancel_return: order.cancel_url,
    business: order.paypal_email,
    item_number: order.order_id,
    ...(name && { item_name: name }),
    notify_url: `${environment.BASE_URL}/clients/onlinepay/ipnaccepter/`,
    quantity: 1,
  };
  return (
    CHECKOUT +
    Object.entries(fields)
      .map((field) => field.map(encodeURIComponent).join('='))
      .join('&')
  );
}

/** `left` means cancelled. `closed` means that the client closed the page, maybe right after paying. */
export type CheckoutResult = 'paid' | 'left' | 'closed';

/** Works out how a checkout ended from the pages it loaded. Only the service knows whether it was paid. */
export class CheckoutTracker {
  readonly #order: PaypalOrder;
  readonly #isIOS: boolean;
  #isDone = false;

  constructor(order: PaypalOrder, isIOS: boolean) {
    this.#order = order;
    this.#isIOS = isIOS;
  }

  /** Returns undefined until the checkout has ended. */
  track(address: string): CheckoutResult | undefined {
    const { return_url, cancel_url } = this.#order;
    if (return_url && address.startsWith(return_url)) return 'paid';
    if (cancel_url && address.startsWith(cancel_url)) return 'left';
    // Skip the start page: its address contains the item's name and the return address, which would match below.
    if (address.startsWith(CHECKOUT)) return undefined;

    const { BASE_URL, PAYPAL_URL } = environment;
    const isBack = address.startsWith(BASE_URL) && !address.startsWith(PAYPAL_URL);
    const isLeft = address.startsWith(`${BASE_URL}/login`) || address.includes('cancel=true');
    if (isBack && isLeft && this.#isIOS) return 'left';
    this.#isDone ||= address.includes('done');
    if (!isBack) return undefined;
    if (this.#isDone) return 'paid';
    // On iPhones, there can be several redirects before the return address.
    return this.#isIOS ? undefined : 'left';
  }

  /** Call this when the client has closed the page. */
  close(): CheckoutResult {
    return this.#isDone ? 'paid' : 'closed';
  }
}
