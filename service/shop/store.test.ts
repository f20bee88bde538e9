/*
 * Tests the store mainly through the requests that the app sends, on a service filled with a few
 * products, a package and a membership. Tests build a request with purchaseOf, send it with buy or
 * costs, and then check the ledger, the holdings or the error. They share one client, whose
 * purchases pile up from test to test, so the checks compare with a state read just before. They
 * also share the clock `now`, which some tests move and put back, and setUpPayment, which replaces
 * the provider and the stored payment method. The last test calls enforcedStart directly.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { addMoney } from '../../src/app/core/records/money.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { paymentMethods } from '../finances/stored-payment-methods.ts';
import { storePaymentMethod } from '../gateways/gateway-payment-methods.ts';
import { setPaypal } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { enforcedStart } from './start-day.ts';

/**
 * What a purchase needs of a shown item. The price and `terms_key` go back with the request, which
 * shows the service what the client has seen.
 */
interface Item {
  readonly id: string;
  readonly name: string;
  readonly price: number;
  readonly terms_key: string;
}
/**
 * The index signature lets itemCalled look up a list by a key made from the mode, such as
 * 'product' plus 's'.
 */
interface Shown extends Record<string, readonly Item[] | undefined> {
  readonly products: readonly Item[];
  readonly packages: readonly Item[];
  readonly memberships: readonly Item[];
}

/**
 * The service reads this variable through a function, so assigning to it moves the clock of the
 * running service. Months count from 0, so this is 10 March.
 */
let now = new Date(2026, 2, 10, 8);
let service: Service;
let owner: Visitor;
let client: Visitor;
let context: Context;
let url: string;
let close: () => Promise<void>;

before(async () => {
  const opened = await openService({ now: () => now, fill: (filled) => (service = filled) });
  ({ url, close } = opened);
  owner = await opened.visitor.signIn('owner@example.com');
  client = await opened.visitor.signIn('client@example.com');
  // The client's own context reads and changes records directly, for what the tests don't do by
  // request, such as adding up the ledger.
  const [account] = service.accounts.withEmail('client@example.com');
  assert.ok(account);
  context = Context.as(service, account);

  // The same code text, such as OFF15, is created once per type of item, and each item below gets
  // just the ids made for its type.
  const code = async (subscription_type: string, discount: number): Promise<string> =>
    (await owner.set('service_discount', { subscription_type, promocode: `OFF${discount}`, discount }))
      .new_item_id;
  const codes = async (type: string) => [await code(type, 15), await code(type, 100)];
  const [ofProducts, ofPackages, ofMemberships] = [
    await codes('product'),
    await codes('package'),
    await codes('membership'),
  ];
  const sold = { allow_purchase: 1, count_sessions: 2, count_classes: -1 };
  // `more` is spread last, so it can override the defaults, as 'Kept back' does with
  // `allow_purchase`.
  const product = (name: string, product_price: number, more: object = {}) =>
    owner.set('service_product', { ...sold, name, product_price, discounts_ids: ofProducts, ...more });
  await product('Rope', 19.99);
  await product('Sticker', 0);
  // The limit lets the client use a code for this once. The test of repeated requests relies on
  // it.
  await product('Ball', 10, { allow_limit_discount: 1 });
  await product('Kept back', 10, { allow_purchase: 0 });
  await owner.set('service_package', { ...sold, name: 'Ten', total_cost: 99, discounts_ids: ofPackages });
  // Twelve periods at 17.50 make 210 when paid upfront, the price that SALES expects.
  await owner.set('service_membership', {
    ...sold,
    name: 'Quarter',
    payment_amount: 17.5,
    term_period: '7',
    term_count: 12,
    count_sessions_period: '7',
    count_classes_period: '7',
    allow_once_off_purchase: 1,
    discounts_ids: ofMemberships,
  });
});
after(() => close());

const readStore = (): Promise<Shown> => client.get('client_store_data');

/**
 * Searches the three lists in turn and takes the first match, so a name must not be used for two
 * types of item. The mode is returned as well, since requests need it.
 */
async function itemCalled(name: string): Promise<Item & { readonly mode: string }> {
  const shown = await readStore();
  for (const mode of ['product', 'package', 'membership']) {
    const item = shown[`${mode}s`]?.find((each) => each.name === name);
    if (item) return { ...item, mode };
  }
  // An item that has left the store fails here, so a test that wants the service to refuse it must
  // build its request while it is still shown.
  throw new Error(`${name} is not for sale`);
}

/** The request the app sends when the client buys an item. */
async function purchaseOf(name: string, promocode = ''): Promise<Record<string, unknown>> {
  const { id: item_id, mode, price, terms_key } = await itemCalled(name);
  // If no code is given, or the answer has no discount, the total below is the full price.
  const { discount = 0, discount_id } = promocode
    ? await client.get('client_check_store_promocode', { mode, item_id, promocode })
    : {};
  // Multiplying by the percentage left gives cents, which are rounded before they become an amount
  // again: 17.5 × 85 = 1487.5, rounded to 1488, is 14.88. The service compares this total with its
  // own to the cent.
  const total = Math.round(price * (100 - discount)) / 100;
  return { mode, item_id, terms_key, total, promocode, discount_id };
}

const buy = (request: object) => client.set('client_store_buy_item', request);

/** The totals of the client's charges and payments. */
function books() {
  // Sums over the whole ledger, so a caller takes them before and after a step and looks at the
  // difference.
  const { charges, payments } = ledgerOf(context, context.clientId ?? '');
  return [charges, payments].map((rows) => addMoney(...rows.map(({ amount }) => amount)));
}

/**
 * Returns the error message if the purchase is refused, or else the amount that was both charged
 * and paid. If these two differ, it returns both, so a comparison with one number fails and shows
 * them.
 */
async function costs(request: object): Promise<unknown> {
  const before = books();
  const { error_message } = await buy(request);
  const [charged, taken] = books().map((sum, at) => addMoney(sum, -(before[at] ?? 0)));
  return error_message ?? (charged === taken ? charged : { charged, taken });
}

/**
 * Gives the business this provider, or none for null, and leaves the client with one stored card
 * or without any payment method.
 */
function setUpPayment(gateway: string | null, hasStored: boolean): void {
  service.accounts.businesses.change(context.business.id, { payment_gateway: gateway });
  // Clears what earlier tests stored, or else a purchase meant to fail for lack of a payment
  // method would go through.
  for (const { id, client_id } of paymentMethods(context).all())
    if (client_id === context.clientId) paymentMethods(context).remove(id);
  context.clients.change(context.clientId ?? '', { force_clientpay_type: null });
  if (!gateway || !hasStored) return;
  const card = { name: 'Hannah', ccnumber: '4242', exp_month: '03', exp_year: '2031' };
  // With two providers, store the card at the first one.
  storePaymentMethod(context, {
    client_id: context.clientId ?? '',
    gateway: gateway.replace('_and_gocardless', ''),
    card,
  });
}

/**
 * Must match the refusal in storeItem word for word, as costs returns that message.
 */
const NOTHING_STORED = 'Please add a payment method first.';
/**
 * Today by the test clock, so the first payment of a membership is collected at once.
 */
const FIRST_DAY = { membership_start_date: '2026-03-10' };
/**
 * Ten days ahead, so nothing is collected yet unless the whole term is paid upfront.
 */
const LATER = { membership_start_date: '2026-03-20' };
/**
 * Replaces the price per period with that of the whole term. With 15 percent off, 210 becomes
 * 178.50, while twelve payments of 14.88 would come to 178.56.
 */
const UPFRONT = { membership_once_off_purchase: true };

/** The amount charged and collected right away. */
const SALES: readonly (readonly [name: string, code: string, more: object, cost: number])[] = [
  ['Rope', '', {}, 19.99],
  ['Rope', 'off15', {}, 16.99],
  ['Rope', 'OFF100', {}, 0],
  ['Sticker', '', {}, 0],
  ['Ten', '', {}, 99],
  ['Ten', 'OFF15', {}, 84.15],
  ['Ten', 'OFF100', {}, 0],
  ['Quarter', '', FIRST_DAY, 17.5],
  ['Quarter', 'OFF15', FIRST_DAY, 14.88],
  ['Quarter', '', LATER, 0],
  ['Quarter', '', { ...LATER, ...UPFRONT }, 210],
  // 12 discounted payments would add up to 178.56.
  ['Quarter', 'OFF15', { ...FIRST_DAY, ...UPFRONT }, 178.5],
  ['Quarter', 'OFF100', { ...FIRST_DAY, ...UPFRONT }, 0],
];

const PROVIDERS = ['stripe', 'gocardless', 'stripe_and_gocardless', 'ezidebit', 'debitsuccess', 'paysmart'];

describe('buying in the store', () => {
  for (const gateway of PROVIDERS)
    it(`${gateway} collects the agreed price, or nothing without a payment method`, async () => {
      // The client buys the same items again and again here. That works because purchaseOf sends
      // neither `has_duplicate` nor `latest`, without which storeItem doesn't refuse a duplicate.
      for (const [name, code, more, cost] of SALES) {
        const sale = `${name} ${code} ${JSON.stringify(more)}`;
        setUpPayment(gateway, true);
        assert.equal(await costs({ ...(await purchaseOf(name, code)), ...more }), cost, sale);
        setUpPayment(gateway, false);
        // Free means a price of 0, not that nothing is due today. Quarter from 20 March costs 0
        // now, but is refused without a payment method because its price is 17.50.
        const isFree = name === 'Sticker' || code === 'OFF100';
        const without = await costs({ ...(await purchaseOf(name, code)), ...more });
        assert.equal(without, isFree ? 0 : NOTHING_STORED, sale);
      }
    });

  it('the client and the business see the purchase with its credits', async () => {
    setUpPayment('stripe', true);
    const summary = async () => {
      const { packages, memberships, products } = await client.get('client_get_store_summary');
      return [packages, memberships, products].map((holding) => Object.keys(holding as object).length);
    };
    // Earlier tests have already bought these items, so the test expects one more of each type and
    // not a fixed number.
    const before = await summary();
    const ten = await purchaseOf('Ten');
    await buy(ten);
    await buy({ ...(await purchaseOf('Quarter')), ...LATER });
    await buy(await purchaseOf('Rope'));
    assert.deepEqual(
      await summary(),
      before.map((count) => count + 1),
    );
    const [holding] = await owner.get('client_packages', { client_id: context.clientId });
    assert.partialDeepStrictEqual(holding, {
      package_id: ten['item_id'],
      count_sessions: 2,
      count_classes: -1,
    });
    const found = async (name: string) =>
      client.get('client_store_check_buy_duplicates', await purchaseOf(name));
    // Twelve periods of 7 days from 20 March run until 12 June, so the last day is 11 June.
    assert.deepEqual([(await found('Ten')).has_duplicate, (await found('Quarter')).ends], [1, '2026-06-11']);
  });

  it('a form that adds a payment method buys the item once, at the agreed price', async () => {
    const paydetails = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 };
    // The two forms carry the same card differently: one has its fields at the top level, the
    // other has them within `paydetails`.
    const forms = {
      debitsuccess: { action: 'add', mode: 'creditcard', ...paydetails },
      paysmart: { action: 'edit', paydetails },
    };
    for (const [gateway, form] of Object.entries(forms)) {
      // Must be repeated for each provider, since the form of the previous one has stored a
      // payment method.
      setUpPayment(gateway, false);
      const purchase = await purchaseOf('Quarter', 'OFF15');
      const before = books();
      const request = {
        ...form,
        store_membership_id: purchase['item_id'],
        store_item: { ...purchase, ...FIRST_DAY, purchase_key: gateway },
      };
      // The same request is sent twice. The second finds the purchase by its `purchase_key`, so it
      // succeeds too, but the books may grow by 14.88 just once.
      for (const time of ['first', 'second'])
        assert.ok((await client.set(`manage_${gateway}`, request)).success, `${gateway}, ${time} time`);
      assert.deepEqual(
        books(),
        before.map((sum) => addMoney(sum, 14.88)),
        gateway,
      );
      // With another key this is a new purchase, and the client has a payment method by now. The
      // form is refused, and the client has to buy with the stored method.
      const otherWindow = { ...request, store_item: { ...request.store_item, purchase_key: 'other' } };
      assert.match((await client.set(`manage_${gateway}`, otherWindow)).error, /already been added/, gateway);
    }
  });

  it('a membership can pay for bookings only if paid or with a stored payment method', async () => {
    setUpPayment('stripe', true);
    const terms = { term_period: '7', term_count: 4, count_sessions_period: '7', count_classes_period: '7' };
    const credits = { count_sessions: 0, count_classes: 20, payment_amount: 15, allow_purchase: 1 };
    await owner.set('service_membership', { ...terms, ...credits, name: 'Month' });
    const month = await purchaseOf('Month');
    // Starts tomorrow, so its first payment isn't due yet and the bookings below depend on the
    // stored card.
    await buy({ ...month, membership_start_date: '2026-03-11' });
    const holdings: (Item & { readonly start_date: string })[] = await owner.get('client_memberships', {
      client_id: context.clientId,
    });
    // Found by its start date, which the earlier tests here don't use for a membership.
    const membership_owing_id = holdings.find(({ start_date }) => start_date === '2026-03-11')?.id;
    // Returns the error or the id of the event, so one value serves to check both a refusal and a
    // success.
    const book = async (date: string) => {
      const { id: event_id } = await save(owner, newClass({ date }));
      const { error } = await client.set('client_do_class_booking', {
        event_id,
        mode: 'deduct_membership',
        membership_owing_id,
      });
      return error ?? event_id;
    };
    // Deletes the first card listed, which is the one that setUpPayment has stored.
    const removeCard = async () => {
      const { cards } = await client.set('manage_stripe', { action: 'get' });
      const [card] = cards;
      return client.set('manage_stripe', { action: 'delete', card_id: card?.id });
    };
    // The booking is paid by the membership, which still relies on the card. The card can
    // therefore be removed only after the booking is cancelled.
    const event_id = await book('2026-03-12');
    assert.match((await removeCard()).error, /still needed for 1 booking/);
    assert.equal((await client.set('client_cancel_class_booking', { event_id })).success, true);
    assert.equal((await removeCard()).error, undefined);
    const outbox = await (await fetch(`${url}/outbox`)).text();
    // The pattern [^] also matches line breaks, so the two phrases can be on different lines of
    // the outbox.
    assert.match(outbox, /has removed their payment method<[^]*No longer paid automatically: .*Month/);
    const cannot = "This package or membership can't be used here.";
    assert.equal(await book('2026-03-13'), cannot);
    // On the start day the membership is still unpaid, and there is no card to collect from, so
    // the answer stays the same.
    now = new Date(2026, 2, 11, 8);
    assert.equal(await book('2026-03-13'), cannot);
    const restriction = {
      restrict_booking_opts: 'package_membership',
      restrict_booking_membership_ids: [month['item_id']],
    };
    const { id } = await save(owner, newClass({ date: '2026-03-13', ...restriction }));
    const { restricted_services_text } = await client.get('get_booking_permissions', { event_id: id });
    assert.match(restricted_services_text.message, /book with Month once you have paid what you owe/);
    // The balance is negative when the client owes money, so its opposite is the amount that
    // settles it.
    const owed = -balanceOf(ledgerOf(context, context.clientId ?? ''));
    const cash = { client_id: context.clientId, type: 'cash', date: '2026-03-11 08:00:00' };
    await owner.set('payment', { ...cash, amount: owed });
    // A refusal contains "can't", while a successful booking returns the event's id.
    assert.doesNotMatch(await book('2026-03-13'), /can't/);
    now = new Date(2026, 2, 10, 8);
  });

  it('a membership that starts later brings a receipt once its first payment has arrived', async () => {
    const terms = { term_period: '7', term_count: 4, count_sessions_period: '7', count_classes_period: '7' };
    await owner.set('service_membership', { ...terms, name: 'Dawn', payment_amount: 23, allow_purchase: 1 });
    const dawn = await purchaseOf('Dawn');
    const client_id = context.clientId;
    // Moves the clock, sends a request so that the service acts at the new time, and then counts
    // the receipts in the outbox. Splitting at a phrase gives one part more than there are
    // matches, hence the 1 taken off.
    const countReceipts = async (day: number) => {
      now = new Date(2026, 2, day, 8);
      await readStore();
      return (await (await fetch(`${url}/outbox`)).text()).split('your payment of $23.00').length - 1;
    };
    for (const [gateway, arrives] of [
      ['stripe', 12],
      ['gocardless', 15],
    ] as const) {
      // Goes back to 10 March, as the round before ended later in the month. Its receipts are
      // still in the outbox and have to be subtracted.
      const before = await countReceipts(10);
      setUpPayment(gateway, true);
      await buy({ ...dawn, membership_start_date: '2026-03-11' });
      const [{ id: membership_client_id }] = await owner.get('client_memberships', { client_id });
      const start = { start_date: '2026-03-12' };
      // Moves the start from 11 to 12 March after the purchase, so the receipt has to follow the
      // new date.
      await owner.set('membership_management', { membership_client_id, mode: 'set_start_date', ...start });
      // Sold by the business, so it brings no receipt.
      await owner.set('assign_membership', {
        client_id,
        membership_id: dawn['item_id'],
        ...start,
        connect_rec_payment: 1,
        is_again: 1,
        custom_fields: { ...terms, owing: 23 },
      });
      const counts = [];
      // Looks on the day before the payment arrives, on the day itself and a week later, when
      // another period of 7 days has passed. The count stays at 1, so later payments bring no
      // second receipt.
      for (const day of [arrives - 1, arrives, arrives + 7]) counts.push((await countReceipts(day)) - before);
      assert.deepEqual(counts, [0, 1, 1], gateway);
    }
    now = new Date(2026, 2, 10, 8);
  });

  it('a refunded purchase either ends or has to be paid again, as the business chooses', async () => {
    setUpPayment('stripe', true);
    const balance = () => balanceOf(ledgerOf(context, context.clientId ?? ''));
    // Counts the upcoming events too, because a booked class is also something that a refund can
    // end. The high limit keeps them on one page.
    const has = async () => {
      const { packages, memberships, products } = await client.get('client_get_store_summary');
      const upcoming = await client.get('clients_dashboard_events_upcoming', { page: 1, limit: 500 });
      return [packages, memberships, products, upcoming].map((rows: object) => Object.keys(rows).length);
    };
    const buyInStore = async (name: string, more: object = {}) =>
      buy({ ...(await purchaseOf(name)), ...more, has_duplicate: 1 });
    const bookClass = async () => {
      // A new class for each round, since the client may still be booked into the one before.
      const { id: event_id } = await save(owner, newClass({ date: '2026-03-19' }));
      return client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    };
    const cases: readonly [string, number, () => Promise<unknown>][] = [
      ['Rope', 19.99, () => buyInStore('Rope')],
      ['Ten', 99, () => buyInStore('Ten')],
      ['Quarter', 17.5, () => buyInStore('Quarter', FIRST_DAY)],
      ['Quarter', 210, () => buyInStore('Quarter', { ...FIRST_DAY, ...UPFRONT })],
      ['Circuit', 20, bookClass],
    ];
    for (const [name, price, sell] of cases)
      for (const end_sold of [1, 0]) {
        // Read anew in each round, because a refund that doesn't end the purchase leaves its price
        // owed and the item in place.
        const [before, holdings] = [balance(), await has()];
        await sell();
        const payment = ledgerOf(context, context.clientId ?? '').payments.at(-1);
        assert.equal(payment?.amount, price, name);
        const refund = (more: object) => owner.set('payment_refund', { payment_id: payment?.id, ...more });
        // With 'ask' the request only names what was sold. The payment isn't refunded yet, as the
        // next request can still do it.
        assert.ok((await refund({ end_sold: 'ask' })).sold.startsWith(name), name);
        assert.equal((await refund({ end_sold })).success, true, name);
        // If the purchase ends, its charge goes along with the payment and the balance is as
        // before. If not, the client owes the price again: 99 less for Ten.
        assert.equal(balance(), end_sold ? before : addMoney(before, -price), `${name} ${end_sold}`);
        if (end_sold) assert.deepEqual(await has(), holdings, name);
        // The same payment can't be refunded a second time.
        assert.ok((await refund({ end_sold })).error, 'once');
      }
  });

  it("a refunded purchase isn't owed if it had ended or its client was removed", async () => {
    setUpPayment('stripe', true);
    const membership = await owner.get('services_memberships');
    // Adds up the balances of the whole business, so the check also works for a client who has
    // been removed. Rows without `owing` count as 0.
    const balances = async () =>
      addMoney(...(await owner.get('balances')).map(({ owing = 0 }: { owing?: number }) => owing));
    for (const isRemoved of [false, true]) {
      const { new_id: client_id } = await owner.set('client', {
        first: 'Ada',
        last: 'Gone',
        status: 'active',
      });
      context.clients.change(client_id, { force_clientpay_type: 'stripe' });
      // Taken before the sale. The charge of 40, its payment and the refund must leave the total
      // unchanged.
      const before = await balances();
      await owner.set('assign_membership', {
        client_id,
        membership_id: membership[0].id,
        start_date: '2026-03-10',
        connect_rec_payment: 1,
        custom_fields: {
          owing: 40,
          term_count: 4,
          term_period: '7',
          count_sessions_period: '7',
          count_classes_period: '7',
        },
      });
      const [holding] = await owner.get('client_memberships', { client_id });
      // Cancelled before the refund, so there is nothing left to end when the refund is made.
      await owner.set('membership_management', { membership_client_id: holding.id, mode: 'cancel' });
      if (isRemoved) await owner.remove('client', client_id);
      const [{ id: payment_id }] = await owner.get('payments', { filter_client_ids: [client_id] });
      const refund = (end_sold: unknown) => owner.set('payment_refund', { payment_id, end_sold });
      assert.equal((await refund('ask')).sold, holding.membership_name);
      assert.equal((await refund(1)).success, true);
      assert.equal(await balances(), before);
    }
  });

  it("a promo code's limit doesn't count refunded purchases, or those with its former code", async () => {
    setUpPayment('stripe', true);
    const fields = { subscription_type: 'membership', discount: 50 };
    const { new_item_id: code } = await owner.set('service_discount', { ...fields, promocode: 'SPRING' });
    const [membership] = await owner.get('services_memberships');
    const limited = { allow_purchase: 1, discounts_ids: [code], allow_limit_discount: 1 };
    const name = 'Sprint';
    // Copies an existing membership, with an empty id so that a new one is created. Its limit and
    // its single code replace the copied values.
    await owner.set('service_membership', { ...membership, id: '', name, ...limited });
    const { id: item_id } = await itemCalled(name);
    // The discount is undefined when the client can't use the code.
    const check = async (promocode: string) =>
      (await client.get('client_check_store_promocode', { mode: 'membership', item_id, promocode })).discount;
    const buyWith = async (promocode: string) =>
      buy({ ...(await purchaseOf(name, promocode)), ...FIRST_DAY });
    // Refunds the latest of the client's payments whose notes are the membership's name, and ends
    // the purchase.
    const refund = async () => {
      const paid = ledgerOf(context, context.clientId ?? '').payments.filter(({ notes }) => notes === name);
      await owner.set('payment_refund', { payment_id: paid.at(-1)?.id, end_sold: 1 });
    };
    await buyWith('SPRING');
    assert.equal(await check('SPRING'), undefined);
    await refund();
    assert.equal(await check('SPRING'), 50);
    await buyWith('SPRING');
    // After the second payment, refunding one of them isn't enough.
    now = new Date(2026, 3, 12, 8);
    // Sends a request after the clock has moved a month ahead, so that the service acts at that
    // time before the refund.
    await client.get('client_store_data');
    await refund();
    assert.equal(await check('SPRING'), undefined);
    // An hour later than in other tests but still 10 March, so FIRST_DAY is today for those that
    // follow.
    now = new Date(2026, 2, 10, 9);
    // A change of capitals leaves it the same code, so the earlier use still counts. Under the new
    // name SUMMER the same discount can be used again.
    await owner.set('service_discount', { ...fields, id: code, promocode: 'Spring' });
    assert.equal(await check('SPRING'), undefined);
    await owner.set('service_discount', { ...fields, id: code, promocode: 'SUMMER' });
    assert.equal(await check('SUMMER'), 50);
  });

  it('a repeated request buys the item only once', async () => {
    setUpPayment('stripe', true);
    const request = { ...(await purchaseOf('Ball', 'OFF15')), purchase_key: 'a1' };
    // Ball costs 10, or 8.50 with the code. The second request has the same key, so it succeeds
    // without a charge.
    assert.deepEqual([await costs(request), await costs(request)], [8.5, 0]);
    // Says that the client knew of no such item, although Ball has just been bought, as from a
    // window opened earlier.
    const otherWindow = { ...(await purchaseOf('Ball')), purchase_key: 'a3', has_duplicate: 0 };
    assert.match(String(await costs(otherWindow)), /You already have this/);
    // Knows of a purchase, but of an older one than the last, so it is refused as well.
    const otherPhone = { ...otherWindow, has_duplicate: 1, latest: '2026-01-01 10:00:00' };
    assert.match(String(await costs(otherPhone)), /You already have this/);
    const duplicate = await client.get('client_store_check_buy_duplicates', otherWindow);
    // The answer to the duplicate check replaces `has_duplicate` and `latest`, so the client now
    // knows of the last purchase and can buy another. The key 'a3' is still free, because a
    // refused purchase isn't recorded.
    assert.equal(await costs({ ...otherWindow, ...duplicate }), 10);
    assert.match(
      String(await costs({ ...request, purchase_key: 'a2' })),
      /can't use this discount code again/,
    );
    assert.ok((await client.get('client_check_store_promocode', request)).fail);
  });

  it("a purchase is rejected if the client hasn't seen its price or terms", async () => {
    setUpPayment('stripe', true);
    // Both requests are built before the package changes, so they hold the price and terms from
    // that time.
    const [ten, quarter] = [
      await purchaseOf('Ten', 'OFF15'),
      { ...(await purchaseOf('Quarter')), ...FIRST_DAY },
    ];
    const services = await owner.get('services_packages');
    const pack = services.find(({ id }: Item) => id === ten['item_id']);
    // One session fewer changes the terms but not the price, so the total still matches and the
    // `terms_key` has to reveal it.
    await owner.set('service_package', { ...pack, count_sessions: 1 });
    // Besides the outdated package, these are a total that is a cent too low, no total, a start in
    // the past, and a membership's id sent with the mode of a package.
    for (const request of [
      ten,
      { ...quarter, total: 17.49 },
      { ...quarter, total: undefined },
      { ...quarter, membership_start_date: '2026-02-10' },
      { ...quarter, mode: 'package' },
    ])
      assert.equal(typeof (await costs(request)), 'string', JSON.stringify(request));
    // Unchanged, the same request goes through, so the refusals above came from the altered
    // fields.
    assert.equal(await costs(quarter), 17.5);
  });

  it('the store shows only the items for sale to this client', async () => {
    setUpPayment('stripe', false);
    const { products, restricts, ...shown } = await client.get('client_store_data');
    assert.ok(!JSON.stringify(products).includes('Kept back'));
    assert.partialDeepStrictEqual(shown, { no_store_available: 0, clientpay_is_empty: 1 });
    assert.partialDeepStrictEqual(restricts, { paypal_enabled: 0, store_no_memberships_allowed: 0 });

    // Built while the items are shown, since itemCalled would throw once the store is hidden.
    const [sticker, { item_id: product_id }] = [await purchaseOf('Sticker'), await purchaseOf('Rope')];
    const order = async () =>
      (await client.set('client_pay_pall_setup_order', { type: 'product', product_id })).amount;
    assert.equal(await order(), undefined);
    const settings = (fields: object) => owner.set('client_area_settings', fields);
    await settings({ hide_store: 1 });
    assert.equal((await client.get('client_store_data')).no_store_available, 1);
    // Hiding the store also stops requests for free items, because offerOf checks this before it
    // looks for the item.
    assert.equal(await costs(sticker), 'This is not for sale online.');
    await settings({ hide_store: 0, clientpay_onceoff_allowed: 1 });
    await setPaypal(owner);
    setUpPayment('stripe', true);
    // The client has a stored card, but with these settings single purchases can't be paid by it.
    assert.equal(await costs(await purchaseOf('Rope')), 'This can only be paid with PayPal.');
    assert.equal(await order(), 19.99);
    setUpPayment(null, false);
    // PayPal is still on here, but without a provider no memberships are shown.
    assert.deepEqual((await readStore()).memberships, []);
    await setPaypal(owner, 0);
    // Without online payments, clients can still get what is free.
    const hidesStore = async () => (await client.get('client_check_settings')).mywebsite.hide_store;
    assert.equal(await hidesStore(), 0);
    assert.deepEqual(
      (await readStore()).products.map(({ name }) => name),
      ['Sticker'],
    );
    assert.equal(await costs(await purchaseOf('Sticker')), 0);
    const services = await owner.get('services_packages');
    const ten = services.find(({ name }: Item) => name === 'Ten');
    const limits = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids: [ten.id] };
    // Only holders of Ten can book this class. Whether the app offers to buy it must follow
    // whether the store sells it: at a price of 0 it does, at 99 it doesn't.
    const { id: event_id } = await save(owner, newClass({ date: '2026-03-14', ...limits }));
    for (const [total_cost, isSold] of [
      [0, 1],
      [99, 0],
    ]) {
      await owner.set('service_package', { ...ten, total_cost });
      const { browse_purchase_pack_memb: inStore } = await client.get('get_booking_permissions', {
        event_id,
      });
      assert.equal(inStore, isSold);
    }
    // Ten is back at 99 after the loop, so Sticker was the last free item and the store is now
    // empty.
    await owner.remove('service_product', (await itemCalled('Sticker')).id);
    assert.equal((await client.get('client_store_data')).no_store_available, 1);
    assert.equal(await hidesStore(), 1);
    await settings({ clientpay_onceoff_allowed: 0 });
  });
});

it('memberships start on the day set by the business', () => {
  // These two values stay the same for the cases below, and the kind decides which of them is
  // used.
  const rule = { membership_enforce_day_of_month: '31', membership_enforce_fixed_start_date: '2026-05-01' };
  const cases: readonly (readonly [kind: string, today: string, start: string])[] = [
    ['', '2026-03-10', ''],
    ['tuesday', '2026-03-10', '2026-03-10'],
    ['monday', '2026-03-10', '2026-03-16'],
    ['sunday', '2026-03-10', '2026-03-15'],
    ['day_of_month', '2026-03-31', '2026-03-31'],
    ['day_of_month', '2026-04-02', '2026-04-30'],
    ['specific_date', '2026-03-10', '2026-05-01'],
    ['specific_date', '2026-05-02', ''],
    ['14', '2026-03-20', '2026-04-03'],
    ['day_of_week', '2026-03-10', ''],
  ];
  // The start can be today, as for 'tuesday' on Tuesday 10 March, while 'monday' gives the 16th,
  // six days on. The 31st becomes 30 April in a shorter month. An unknown kind such as
  // 'day_of_week' sets no rule.
  for (const [membership_enforce_start_date, today, start] of cases) {
    // Without a zone this is local time. So late in the evening, a day worked out in UTC would be
    // the next one in zones behind it.
    now = new Date(`${today}T23:30`);
    assert.equal(enforcedStart({ ...rule, membership_enforce_start_date }, now), start, `${today} ${start}`);
  }
});
