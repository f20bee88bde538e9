import { environment } from '@environment';

/** An order as the service has set it up. */
export interface PaypalOrder {
  readonly order_id: string;
  readonly amount: number | string;
  readonly currency: string;
  readonly return_url: string;
  readonly cancel_url: string;
  /** The business's account there. */
  readonly paypal_email: string;
}

const CHECKOUT = `${environment.PAYPAL_URL}/cgi-bin/webscr?`;

/** PayPal tells the service of the payment at `notify_url`. */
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

/** `closed`: by the client, which may have been just after paying. */
export type CheckoutEnd = 'paid' | 'left' | 'closed';

/** Reads from the pages that a checkout loads how it ends. Whether anything was paid only the service knows. */
export class CheckoutTrail {
  readonly #order: PaypalOrder;
  readonly #isIOS: boolean;
  #isDone = false;

  constructor(order: PaypalOrder, isIOS: boolean) {
    this.#order = order;
    this.#isIOS = isIOS;
  }

  /** Nothing while the checkout goes on. */
  follow(address: string): CheckoutEnd | undefined {
    const { return_url, cancel_url } = this.#order;
    if (return_url && address.startsWith(return_url)) return 'paid';
    if (cancel_url && address.startsWith(cancel_url)) return 'left';
    // This address holds the item's name and the way back, which say nothing of where the client is.
    if (address.startsWith(CHECKOUT)) return undefined;

    const { BASE_URL, PAYPAL_URL } = environment;
    const isBack = address.startsWith(BASE_URL) && !address.startsWith(PAYPAL_URL);
    const isLeft = address.startsWith(`${BASE_URL}/login`) || address.includes('cancel=true');
    if (isBack && isLeft && this.#isIOS) return 'left';
    this.#isDone ||= address.includes('done');
    if (!isBack) return undefined;
    if (this.#isDone) return 'paid';
    // On iPhones the way back can lead over several pages.
    return this.#isIOS ? undefined : 'left';
  }

  /** The client has closed the page. */
  close(): CheckoutEnd {
    return this.#isDone ? 'paid' : 'closed';
  }
}
