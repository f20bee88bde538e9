import type { Hono } from 'hono';
import { html } from 'hono/html';
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { formatMoney, toCents } from '../../src/app/core/records/money.ts';
import { eventSales } from '../bookings/paypal-sales.ts';
import type { Account } from '../core/accounts.ts';
import type { Area, Code, Handler } from '../core/area.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { signOf } from '../core/countries.ts';
import { timeOf } from '../core/dates.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { guardPages, page } from '../core/page.ts';
import { Refusal, refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { numberOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { accountOf } from '../finances/account-of.ts';
import { amountIn } from '../finances/fields.ts';
import { keepPayerDetails, payerDetails } from '../finances/former-clients.ts';
import type { Payer } from '../finances/former-clients.ts';
import { charges, newPayment, payments } from '../finances/ledger.ts';
import type { SoldItem } from '../finances/ledger.ts';
import { sendOwnReceipt } from '../finances/receipt.ts';
import { send } from '../messaging/send.ts';
import { paypalAddress, takesPaypal } from '../settings/provider-options.ts';
import { requirePayNow } from '../shop/pay-now.ts';
import { storeItem } from '../shop/store-item.ts';

interface Order {
  readonly client: Account;
  /** The payer's details and account, in case the client is removed before PayPal confirms the payment. */
  readonly payer: Payer;
  readonly account_id: string;
  readonly type: string;
  readonly name: string;
  readonly amount: number;
  readonly request: Fields;
  /** The client has paid at PayPal. The service is notified at `confirmed_at`, in ms, or never if it is null. */
  readonly isPaid: boolean;
  readonly confirmed_at: number | null;
  readonly isCredited: boolean;
  /** Why the client didn't get the item they paid for, or "". */
  readonly problem: string;
}

interface Sale {
  readonly name: string;
  readonly amount: number;
  /** Delivers the items, and returns them. Undefined for a payment without any. */
  readonly sell?: () => readonly SoldItem[];
}

const storeSale =
  (mode: string, idIn: string) =>
  (request: Fields, context: Context): Sale => {
    if (!takesPaypal(context)) throw refuse("This can't be paid with PayPal.");
    return storeItem(context, { ...request, mode, item_id: request[idIn] });
  };

/** A payment of any amount, without an item. */
const PAY_NOW = 'paynow';

/** The types of orders that can be paid with PayPal. The business sets the price, not the request. */
const SALES = new Map<string, (request: Fields, context: Context) => Sale>(
  Object.entries({
    [PAY_NOW]: ({ name, amount }) => ({
      name: text(name),
      amount: amountIn(amount, 'Please enter payment amount!'),
    }),
    [ServiceConstants.PRODUCT_TYPE]: storeSale(ServiceConstants.PRODUCT_TYPE, 'product_id'),
    [ServiceConstants.PACKAGE_TYPE]: storeSale(ServiceConstants.PACKAGE_TYPE, 'package_id'),
    ...eventSales,
  }),
);

/** By button on PayPal's page, the ms until the service is notified of the payment. */
const CONFIRMATION_DELAYS = new Map([
  ['now', 0],
  ['late', 5000],
]);
const PAYPAL = '/paypal/cgi-bin/webscr';
const DONE = '/clients/onlinepay/done/';
const LEFT = '/clients/onlinepay/?cancel=true';

const ordersOf = (service: Service) => service.store.collection<Order>('', 'paypal_order');

const isConfirmed = ({ confirmed_at }: Order, service: Service) =>
  confirmed_at !== null && confirmed_at <= service.now().getTime();

/** Credits a confirmed payment once. Returns whether it is confirmed, or why the client didn't get the item. */
function creditOnce(service: Service, order: Stored<Order>): boolean | { readonly problem: string } {
  if (!order.isCredited && !isConfirmed(order, service)) return false;
  const { problem } = order.isCredited ? order : credit(service, order);
  return problem ? { problem } : true;
}

/** Delivers the items, and adds the payment to the client's account. */
function credit(service: Service, order: Stored<Order>): Stored<Order> {
  const { id, client, account_id, name, amount } = order;
  const context = Context.as(service, client);
  const isClient = Boolean(context.clients.find(client.person));
  const { sold, problem } = isClient ? sell(context, order) : { sold: [], problem: '' };
  const charged = sold.flatMap(({ charge_id }) => charges(context).find(charge_id) ?? []);
  // Each class has its own payment, as by card, so that its invoice counts as paid.
  const parts = charged.map((charge) => ({
    amount: charge.amount,
    notes: charge.description,
    category_id: charge.category_id,
    sold_id: charge.item_id,
  }));
  const made = (parts.length ? parts : [{ amount, notes: name }]).map((part) =>
    payments(context).add(
      newPayment({
        client_id: client.person,
        ...(!isClient && context.clients.find(account_id) && { account_id }),
        date: timeOf(context.now),
        type: Gateway.PAYPAL,
        ...part,
      }),
    ),
  );
  if (isClient) sendOwnReceipt(context, ...made);
  else keepPayerDetails(context, client.person, order.payer);
  return ordersOf(service).change(id, { isCredited: true, problem });
}

/** Delivers the items. Returns what was sold, or the problem if that failed. */
function sell(context: Context, { type, amount, request }: Order) {
  try {
    const sale = SALES.get(type)?.(request, context);
    if (sale?.amount !== amount) throw refuse('The price has changed since you ordered.');
    return { sold: sale.sell?.() ?? [], problem: '' };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    // Some messages have no full stop.
    const reason = error.message.replace(/\w$/, '$&.');
    return { sold: [], problem: `${reason} The money you paid is in your balance.` };
  }
}

/** Credits payments that PayPal confirmed after the client closed the app. */
function creditConfirmedOrders(context: Context): void {
  const { service, business } = context;
  for (const order of ordersOf(service).where(
    (order) => order.client.business === business.id && !order.isCredited && isConfirmed(order, service),
  )) {
    const { problem } = credit(service, order);
    const client = context.clients.find(order.client.person);
    if (problem && client)
      send(context, client, { type: 'email', subject: `Your payment for ${order.name}`, text: problem });
  }
}

const forClient = (set: Handler): Code => ({ who: 'client', set });

function requestedOrder(request: Fields, { service, clientId }: Context): Stored<Order> {
  const order = ordersOf(service).find(request['order_id']);
  if (order?.client.person !== clientId) throw refuse('This order no longer exists.');
  return order;
}

export const paypal: Area = {
  runScheduled: creditConfirmedOrders,
  codes: {
    client_pay_pall_setup_order: forClient((request, context) => {
      const type = text(request['type']);
      const sale = SALES.get(type);
      if (!sale) throw refuse("This can't be paid with PayPal yet.");
      if (type === PAY_NOW) requirePayNow(context, 'paypal', request);
      const { currency } = context.business;
      const { name, amount } = sale(request, context);
      const self = context.self;
      const client = context.account(self, 'client');
      const payer = payerDetails(context.clients.get(self));
      // Without `seen`, a paid class is booked even if it was moved after the order, and with `force_book` even if the client
      // has booked something else since. For a session, that may be the same one, ordered twice.
      const paid = { ...omit(request, 'seen'), ...(type !== 'session' && { force_book: 1 }) };
      const { id: order_id } = ordersOf(context.service).add({
        type,
        name,
        amount,
        request: paid,
        client,
        payer,
        account_id: accountOf(context, self),
        isPaid: false,
        confirmed_at: null,
        isCredited: false,
        problem: '',
      });
      return {
        order_id,
        amount,
        currency,
        return_url: ORIGIN_PLACEHOLDER + DONE,
        cancel_url: ORIGIN_PLACEHOLDER + LEFT,
        paypal_email: paypalAddress(context),
      };
    }),
    client_pay_pall_check_pay: forClient((request, context) =>
      creditOnce(context.service, requestedOrder(request, context)),
    ),
    client_pay_pall_cancel_order: forClient((request, context) => {
      const order = requestedOrder(request, context);
      if (order.isPaid) throw refuse('This order has already been paid.');
      ordersOf(context.service).remove(order.id);
    }),
  },
  routes: addPages,
};

/** PayPal's page, and the pages to which it returns. */
function addPages(app: Hono, service: Service): void {
  guardPages(app, '/paypal/*');
  app.get(PAYPAL, (c) => {
    const {
      amount = '',
      currency_code = '',
      item_number = '',
      item_name = '',
      business = '',
    } = c.req.query();
    return page(
      c,
      'PayPal',
      html`<p>This page stands in for PayPal. No money moves.</p>
        <article>
          <h2>${formatMoney(signOf(currency_code), numberOf(amount))}</h2>
          <p>${item_name}</p>
          <small>to ${business}</small>
        </article>
        <form method="post">
          <input type="hidden" name="order" value="${item_number}" />
          <input type="hidden" name="amount" value="${amount}" />
          <button name="confirmed" value="now">Pay</button>
          <button name="confirmed" value="late">Pay, confirmed after a few seconds</button>
          <button name="confirmed" value="never">Pay, never confirmed</button>
        </form>
        <p><a href="${LEFT}">Cancel and return</a></p>`,
    );
  });
  app.post(PAYPAL, async (c) => {
    const data = await c.req.formData();
    const order = ordersOf(service).find(data.get('order'));
    if (!order) return page(c, 'PayPal', html`<p>This order no longer exists.</p>`);
    const now = service.now().getTime();
    const wait = CONFIRMATION_DELAYS.get(String(data.get('confirmed')));
    const confirmed_at = wait === undefined ? null : now + wait;
    // A partial payment doesn't count as paid.
    const isEnough = toCents(numberOf(data.get('amount'))) >= toCents(order.amount);
    service.store.transaction(() => {
      if (!isEnough || order.isPaid) return;
      const paid = ordersOf(service).change(order.id, { isPaid: true, confirmed_at });
      creditOnce(service, paid);
    });
    return c.redirect(DONE);
  });
  app.get('/clients/onlinepay/*', (c) =>
    page(c, c.req.query('cancel') ? 'Payment cancelled' : 'Thank you', html`<p>You can close this page.</p>`),
  );
}
