/*
 * Runs one business per provider through the same thirteen weeks, and compares what the app shows
 * with independently calculated amounts. `today` is the clock for the service, the ledger and all
 * businesses, so they all have to finish a day before it moves on. On each day, the expected
 * charges and payments are entered, the day's requests are sent, and then the figures from all
 * screens are compared with each other and with the ledger.
 */
import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Service } from '../core/context.ts';
import { momentIn } from '../core/dates.ts';
import { demoPassword } from '../demo/logins.ts';
import { setPaypal } from '../testing/business.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// Clients of each provider pay for three months, in which the clocks change. A separate ledger checks the amounts.

const ZONE = 'Australia/Sydney';
/**
 * Both numbers are used for cards and for bank accounts. This one is stored on 20 March, so the
 * payment of Monday 23 March fails, and the valid one returns on 25 March.
 */
const NO_FUNDS = '4000000000009995';
const VALID = '4242424242424242';

/**
 * Describes how the providers differ, so that the same days can run with each of them. A flag that
 * is left out means no.
 */
interface Provider {
  readonly name: string;
  readonly gateway: string;
  readonly type: string;
  readonly code: string;
  /** The request that stores or replaces a card or account with this number. */
  readonly request: (number: string) => object;
  /** Whether the provider itself retries failed payments. */
  readonly retries?: true;
  /** The request that switches retries off. */
  readonly disableRetries?: { readonly code: string; readonly fields: object };
  readonly refunds?: true;
  /** How payments are suspended. If the provider doesn't support that, the membership is paused. */
  readonly suspension?: { readonly code: string; readonly add: object; readonly remove: object };
  /** Whether missed payments are collected after a suspension. */
  readonly collectsAfterSuspension?: true;
}

const card = (ccnumber: string) => ({ name: 'Ada', ccnumber, exp_month: 3, exp_year: 2031 });
const account = (account_no: string) => ({ account_name: 'Ada', account_no, bsb1: '062', bsb2: '000' });
/**
 * Requested on 6 April, but effective from 12 April. So the payment of 6 April is still made, and
 * 13 April is the first one without.
 */
const byDebitsuccess = {
  code: 'manage_debitsuccess_suspension',
  add: { mode: 'add', effective_date: '2026-04-12' },
  remove: { mode: 'delete' },
};
/**
 * Has no end date, so it lasts until it is removed on 20 April.
 */
const byPaysmart = {
  code: 'manage_paysmart_suspension',
  add: { action: 'add', suspension_start_date: '2026-04-12', is_unlimited_suspension: true },
  remove: { action: 'remove' },
};

/**
 * Shared by two entries of the list below. The second one switches retries off by overriding
 * `retries`, which has to come after the spread.
 */
const byGocardless: Provider = {
  name: 'GoCardless',
  gateway: 'gocardless',
  type: 'gocardless',
  refunds: true,
  retries: true,
  code: 'gc_add_bank_account',
  request: (account_number) => ({ account_holder_name: 'Ada', account_number, bsb1: '062', bsb2: '000' }),
};
const byEzidebit: Provider = {
  name: 'Ezidebit, by card',
  gateway: 'ezidebit',
  type: 'ezidebit_credit_card',
  retries: true,
  code: 'manage_ezidebit',
  request: (number) => ({ mode: 'add', ...card(number) }),
};

/**
 * Names have to be unique, because `open` finds the new business by its name. The position in the
 * list goes into the web and email addresses.
 */
const PROVIDERS: readonly Provider[] = [
  {
    name: 'Stripe',
    gateway: 'stripe',
    type: 'stripe',
    refunds: true,
    code: 'manage_stripe',
    // Stripe gets a token instead of a card number. It contains the last four digits, so the
    // failing card becomes `tok_Visa_9995_03_2031_a1`.
    request: (number) => ({ action: 'add', stripe_card_id: `tok_Visa_${number.slice(-4)}_03_2031_a1` }),
  },
  byGocardless,
  {
    ...byGocardless,
    name: 'GoCardless, once',
    retries: undefined,
    disableRetries: { code: 'gc_set_auto_retry_failed_payment_days', fields: { days: 'never' } },
  },
  byEzidebit,
  {
    ...byEzidebit,
    name: 'Ezidebit, once',
    retries: undefined,
    disableRetries: {
      code: 'payment_gateway_setting',
      fields: { mode: 'edit', clientpay_ezidebit_do_not_retry: 1 },
    },
  },
  {
    name: 'Ezidebit, by bank',
    gateway: 'ezidebit',
    type: 'ezidebit_direct_debit',
    retries: true,
    code: 'manage_ezidebit_bank_account',
    request: (number) => ({ mode: 'add', ...account(number) }),
  },
  {
    name: 'Debitsuccess, by card',
    gateway: 'debitsuccess',
    type: 'debitsuccess_credit_card',
    code: 'manage_debitsuccess',
    suspension: byDebitsuccess,
    collectsAfterSuspension: true,
    request: (number) => ({ action: 'add', ...card(number) }),
  },
  {
    name: 'Debitsuccess, by bank',
    gateway: 'debitsuccess',
    type: 'debitsuccess_direct_debit',
    code: 'manage_debitsuccess',
    suspension: byDebitsuccess,
    collectsAfterSuspension: true,
    request: (number) => ({ action: 'add', ...account(number) }),
  },
  {
    name: 'Paysmart, by card',
    gateway: 'paysmart',
    type: 'paysmart_credit_card',
    code: 'manage_paysmart',
    suspension: byPaysmart,
    request: (number) => ({ action: 'edit', paydetails: card(number) }),
  },
  {
    name: 'Paysmart, by bank',
    gateway: 'paysmart',
    type: 'paysmart_direct_debit',
    code: 'manage_paysmart',
    suspension: byPaysmart,
    request: (number) => ({ action: 'edit', paydetails: account(number) }),
  },
];

let today = '2026-03-02';
let records: Service;
/**
 * Read at each call, so assigning `today` moves the service's clock. It is 8:00 in Sydney on each
 * day, before and after the clocks change.
 */
const now = () => momentIn(ZONE, `${today} 08:00:00`);
/**
 * Keeps the service's records, because the test has to change a business in a way that the app
 * can't.
 */
const service = await openService({ now, fill: (filled) => void (records = filled) });
after(() => service.close());

/** Calculates in UTC, as the clocks change in this period. */
const later = (day: string, days: number) =>
  new Date(Date.parse(`${day}T12:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10);

/** The expected charges and payments. */
class Ledger {
  readonly #isBank: boolean;
  readonly #charges: number[] = [];
  /**
   * Days are compared as text, which works for this date format. "never" sorts after any date, so
   * such a payment never counts as arrived.
   */
  readonly #payments: { day: string; amount: number; arrives: string; fails?: string }[] = [];

  constructor(type: string) {
    // Plain "stripe" and all types that end in "credit_card" are cards. The rest, such as
    // "gocardless" or "ezidebit_direct_debit", are paid by bank.
    this.#isBank = !/^stripe$|credit_card$/.test(type);
  }

  charge(amount: number) {
    this.#charges.push(amount);
  }

  /** Bank payments take three days. */
  pay(day: string, amount: number, isBank = this.#isBank) {
    // A bank payment of 9 March arrives on 12 March, a card payment on the same day. Refunds and
    // PayPal pass false, as they don't go through the client's bank.
    this.#payments.push({ day, amount, arrives: isBank ? later(day, 3) : day });
  }

  /** A failed bank payment is on its way for three days. */
  refuse(day: string, amount: number) {
    // A refused card leaves nothing in the ledger. The bank payment of 23 March counts as on its
    // way until 25 March, and is gone on 26 March.
    if (this.#isBank) this.#payments.push({ day, amount, arrives: 'never', fails: later(day, 3) });
  }

  figures() {
    const charged = addMoney(...this.#charges);
    const payments = this.#payments.filter(({ fails }) => !fails || today < fails);
    // Without a month, all days match. With one, the day of the payment counts and not the day it
    // arrives: a bank payment of 30 March that arrives on 2 April belongs to March.
    const sum = (hasArrived: boolean, month = '') =>
      addMoney(
        ...payments
          .filter(({ day, arrives }) => arrives <= today === hasArrived && day.startsWith(month))
          .map(({ amount }) => amount),
      );
    const [paid, onItsWay] = [sum(true), sum(false)];
    const credit = addMoney(paid, -charged);
    // Payments on their way reduce a debt, but don't become credit. With 39.95 charged and 39.95
    // on its way the balance is 0. If the client already has credit, they aren't added.
    const balance = credit < 0 ? Math.min(0, addMoney(credit, onItsWay)) : credit;
    return { charged, paid, onItsWay, balance, thisMonth: sum(true, today.slice(0, 7)) };
  }
}

interface Row {
  readonly amount: number;
  readonly status: string;
  readonly refunded_amount?: number;
  readonly is_payment?: 1;
}

/** The same figures as shown on all screens. Fails if they differ. */
async function shownFigures(owner: Visitor, client_id: string) {
  // The two lists name their filter for clients differently, so both names are sent.
  const query = { limit: 200, transaction_client_id: [client_id], filter_client_ids: [client_id] };
  const report = await owner.get('clientsummary', { summary_client_id: client_id });
  const summary = await owner.get('summary');
  const { payments_recorded: months } = await owner.get('dashboard_charts');
  // Ada is the only client of the business, so the first row is hers. A missing amount counts as
  // 0.
  const [{ owing = 0, incredit = 0, status: balanceStatus }] = await owner.get('balances');
  const transactions: Row[] = await owner.get('transactions', query);
  const payments: Row[] = await owner.get('payments', query);
  // Refunds are subtracted from their payment, so the refunded 16.99 adds up to 0. The ledger has
  // a negative payment instead, with the same total.
  const sum = (rows: readonly Row[], isIncluded: (row: Row) => boolean) =>
    addMoney(...rows.filter(isIncluded).map((row) => addMoney(row.amount, -(row.refunded_amount ?? 0))));
  const hasArrived = ({ status }: Row) => status === '' || status === 'refunded';
  const transactionPayments = transactions.filter(({ is_payment }) => is_payment);
  // Each list has the same amount from different screens. The first one is the figure that is
  // returned, and the others have to equal it.
  const all = {
    charged: [Number(report.owing_reconciled), sum(transactions, ({ is_payment }) => !is_payment)],
    paid: [
      Number(report.total_paid),
      sum(transactionPayments, hasArrived),
      sum(payments, hasArrived),
      addMoney(...Object.values(months).map((month) => Number(String(month).replace(',', '')))),
    ],
    onItsWay: [
      Number(report.on_its_way),
      Number(/[\d.]+/.exec(balanceStatus)?.[0] ?? 0),
      ...[transactionPayments, payments].map((rows) => sum(rows, ({ status }) => status === 'pending')),
    ],
    balance: [
      addMoney(Number(report.amountcredit), -Number(report.amountdue)),
      addMoney(incredit, -owing),
      addMoney(incredit, -Number(summary.total_owing_reconciled)),
    ],
    thisMonth: [Number(report.paid_this_month), Number(summary.earned_this_month)],
  };
  // Compares the screens with each other before the ledger is involved, so a failure names the
  // figure that differs and the day.
  return Object.fromEntries(
    Object.entries(all).map(([name, [figure, ...others]]) => {
      for (const other of others) assert.equal(other, figure, `${name} on ${today}`);
      return [name, figure];
    }),
  );
}

const PRICE = 39.95;
/**
 * From 2 March to 25 May, one payment day per week.
 */
const MONDAYS = Array.from({ length: 13 }, (_, week) => later('2026-03-02', 7 * week));
/**
 * The two Mondays without a payment. Debitsuccess collects both on 27 April, 2 * 39.95. With the
 * other providers they aren't collected later.
 */
const SUSPENDED = ['2026-04-13', '2026-04-20'];

/** Creates a business and a client with a weekly membership. Returns a function that runs and checks the current day. */
async function open({ name, gateway, type, code, request, ...provider }: Provider, index: number) {
  const login = { password: demoPassword, password_confirm: demoPassword };
  const business = { business_name: name, webaddr: `quarter${index}`, country_id: '36', currency: 'AUD' };
  const person = { first: 'Nora', last: 'Lane', email: `nora${index}@example.com` };
  await service.visitor.set('register_business', { ...business, ...person, ...login, timezone: ZONE });
  const owner = await service.visitor.signIn(person.email);
  // The default lets the assertion below report a missing business, instead of failing while
  // destructuring.
  const [{ id } = {}] = records.accounts.businesses.where((item) => item.business_name === name);
  assert.ok(id);
  // Set directly in the records, because the settings only allow providers to be disconnected.
  records.accounts.businesses.change(id, { payment_gateway: gateway });
  await setPaypal(owner);
  const email = `ada${index}@example.com`;
  const ada = { first: 'Ada', last: 'Young', status: 'active', email, is_not_suspended_account: 1 };
  const client_id: string = (await owner.set('client', { ...ada, password: demoPassword })).new_id;
  const ledger = new Ledger(type);

  // Sends the client under both names that the codes use. A refusal fails the test at once, with
  // the provider and the day, rather than as a wrong amount later.
  const ok = async (what: string, fields: object) => {
    const reply = await owner.set(what, { client_id, cid: client_id, ...fields });
    assert.equal(reply?.error ?? reply?.errors, undefined, `${name}: ${what} on ${today}`);
    return reply;
  };
  const store = async (number: string) => {
    await ok(code, request(number));
    if (gateway !== 'stripe') return;
    const { cards } = await ok(code, { action: 'get' });
    // Stripe keeps older cards when one is added. All but the last are deleted, so that the new
    // card is the one that is charged.
    for (const { id: card_id } of cards.slice(0, -1)) await ok(code, { action: 'delete', card_id });
  };
  const membership = async () => (await owner.get('client_memberships', { client_id, mode: 'active' }))[0];

  // What happens on certain days besides the weekly payment. The order of the entries doesn't
  // matter, as they are looked up by day.
  const days: Readonly<Record<string, () => Promise<unknown>>> = {
    '2026-03-02': async () => {
      // Comes first, so that the choice is in place long before the payment that fails.
      if (provider.disableRetries) await ok(provider.disableRetries.code, provider.disableRetries.fields);
      // The payment method has to be stored before the sale, because the first payment is due on
      // the same day.
      await store(VALID);
      const periods = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
      const terms = { name: 'Gold', payment_amount: PRICE, unlimited_membership: 1, ...periods };
      await ok('service_membership', terms);
      const [{ id: membership_id }] = await owner.get('services_memberships');
      const custom_fields = { owing: PRICE, unlimited_membership: 1, ...periods };
      const start = { start_date: today, connect_rec_payment: 1 };
      await ok('assign_membership', { membership_id, ...start, custom_fields });
    },
    '2026-03-09': async () => {
      // A charge outside the membership, paid on the same day. Its amount differs from all others,
      // which is how the refund in May finds the payment.
      await ok('client_charge', { created: today, charge: 16.99, description: 'Rope' });
      await ok('payment', { type, amount: 16.99, date: today });
      ledger.charge(16.99);
      ledger.pay(today, 16.99);
    },
    '2026-05-11': async () => {
      const rows: { id: string; amount: number }[] = await owner.get('payments', { limit: 99 });
      const payment_id = rows.find(({ amount }) => amount === 16.99)?.id;
      const { error } = await owner.set('payment_refund', { payment_id });
      assert.equal(error, provider.refunds ? undefined : "This payment can't be refunded.");
      // The refund counts at once, even for a bank payment. Without support for refunds, the
      // request is refused and the ledger stays as it is.
      if (provider.refunds) ledger.pay(today, -16.99, false);
    },
    '2026-03-20': () => store(NO_FUNDS),
    '2026-03-25': () => store(VALID),
    '2026-03-30': async () => {
      // The first account has been replaced, but its bank only replies now. Cards are retried after one day.
      if (provider.retries) return ledger.pay(type.endsWith('card') ? '2026-03-26' : '2026-03-29', PRICE);
      // Without retries by the provider, the payment missed on 23 March is made today, in addition
      // to today's own.
      ledger.pay(today, PRICE);
      // The new card has already been charged.
      if (/^stripe$|credit_card$/.test(type)) return undefined;
      const [{ recurring_payments_list: periods }] = await owner.get('recurring_payments', {
        cid: client_id,
      });
      const failed = Object.values<{ id: string; failed: 0 | 1 }>(periods).filter((item) => item.failed);
      // Only the period of 23 March may have failed. A second one would mean that another payment
      // was missed.
      assert.equal(failed.length, 1);
      return ok('retry_charge', { item_id: failed[0]?.id });
    },
    '2026-04-06': async () => {
      if (provider.suspension) return ok(provider.suspension.code, provider.suspension.add);
      // Without suspensions at the provider, the membership itself is paused, so it isn't charged
      // in that time either.
      return ok('membership_management', { mode: 'pause', membership_client_id: (await membership()).id });
    },
    '2026-04-20': async () => {
      if (!provider.suspension)
        return ok('membership_management', { mode: 'resume', membership_client_id: (await membership()).id });
      // Debitsuccess needs the id of the suspension to remove it. Paysmart's reply has no such
      // list, so the id is undefined there.
      const { success } = await ok(code, { action: 'get' });
      const ds_schedule_id = success.ds_suspensions?.[1].ds_id;
      return ok(provider.suspension.code, { ...provider.suspension.remove, ds_schedule_id });
    },
    '2026-04-27': async () => provider.collectsAfterSuspension && ledger.pay(today, 2 * PRICE),
    '2026-05-04': async () => {
      const client = await service.visitor.signIn(email);
      const { order_id: order } = await client.set('client_pay_pall_setup_order', {
        type: 'paynow',
        amount: 12.34,
      });
      // Confirms the order on the service's own PayPal page, as the client's browser would do.
      const body = new URLSearchParams({ order, confirmed: 'now', amount: '12.34' });
      await fetch(`${service.url}/paypal/cgi-bin/webscr`, { method: 'POST', body });
      // Arrives today with every provider, also where the client otherwise pays by bank.
      ledger.pay(today, 12.34, false);
    },
  };

  // Has to be called once per day and in order, as the ledger and the business build on the days
  // before.
  return async () => {
    const isSuspended = SUSPENDED.includes(today);
    if (MONDAYS.includes(today)) {
      // A suspension at the provider only stops the payments, so the membership is still charged.
      // A paused membership isn't.
      if (!isSuspended || provider.suspension) ledger.charge(PRICE);
      if (today === '2026-03-23') ledger.refuse(today, PRICE);
      else if (!isSuspended) ledger.pay(today, PRICE);
    }
    // Runs after the weekly entries and before the comparison, so the day's own requests are
    // included. Most days have none.
    await days[today]?.();
    assert.deepEqual(await shownFigures(owner, client_id), ledger.figures(), `${name} on ${today}`);
  };
}

it('all amounts match the ledger to the cent with every provider', async () => {
  // All businesses can be opened at the same time, because `today` stays at 2 March until they are
  // ready.
  const businesses = await Promise.all(PROVIDERS.map(open));
  // Adds the two days on which the card or account changes. Sorting the dates as text puts them in
  // order, so the clock only moves forward.
  for (const day of [...MONDAYS, '2026-03-20', '2026-03-25'].sort()) {
    today = day;
    // One after the other, so that the clock can't move while a business is still being checked.
    for (const runDay of businesses) await runDay();
  }
});
