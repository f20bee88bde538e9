/*
 * Plays a client who pays a business through one of four gateways, by sending the requests of both
 * sides to the service. Steps that must succeed go through ok, which fails the test on a refusal.
 * Others, such as join, buyPackage and retry, return the reply so that a test can check the
 * refusal itself. The date is shared state: it moves only forward, through on.
 */
import assert from 'node:assert/strict';
import { addDays } from 'date-fns';
import { dateOf, dayOf } from '../core/dates.ts';
import { newClass, save } from './events.ts';
import type { Visitor } from './service.ts';

export type Gateway = 'stripe' | 'ezidebit' | 'gocardless' | 'debitsuccess';
/** Card numbers. The second card has no money. */
export const [GOOD, NO_MONEY] = ['4242424242424242', '4000000000009995'];
export const each = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };

/** A client with a stored payment method, and the business that charges it. */
export class Payer {
  readonly owner: Visitor;
  readonly client: Visitor;
  readonly id: string;
  readonly gateway: Gateway;
  readonly #setDay: (day: string) => void;
  /**
   * The last date that on has reached. It is where on starts to count, so the service's clock has
   * to start on the same day.
   */
  #day = '2026-03-10';

  constructor(owner: Visitor, client: Visitor, id: string, gateway: Gateway, setDay: (day: string) => void) {
    this.owner = owner;
    this.client = client;
    this.id = id;
    this.gateway = gateway;
    this.#setDay = setDay;
  }

  /** Moves the service day by day to this date. */
  async on(day: string) {
    // Dates in this form sort as text in the order of time, so a plain comparison is enough. From
    // 2026-03-10, the 12th takes two rounds, for the 11th and the 12th; the current or an earlier
    // date does nothing.
    while (this.#day < day) {
      this.#day = dayOf(addDays(dateOf(this.#day), 1));
      this.#setDay(this.#day);
      // The service gets a request on each day, and its reply is awaited before the date moves on.
      await this.owner.get('clients', { limit: 1 });
    }
  }

  /**
   * The client's id is sent under both names, as requests differ in which one they use. As fields
   * come last, they can replace either.
   */
  async ok(code: string, fields: object, by = this.owner) {
    const reply = await by.set(code, { client_id: this.id, cid: this.id, ...fields });
    // A refusal can come under any of three names. The first that isn't null or undefined fails
    // the assertion, with the request's code as its message.
    assert.equal(reply?.error ?? reply?.errors ?? reply?.error_message, undefined, code);
    return reply;
  }

  async store(number: string) {
    const card = { name: 'Ada', ccnumber: number, exp_month: 3, exp_year: 2031 };
    const account = { account_holder_name: 'Ada', account_number: number, bsb1: '062', bsb2: '000' };
    // Only this gateway takes a bank account. The number given is then used as the account number
    // instead of a card number.
    if (this.gateway === 'gocardless') return this.ok('gc_add_bank_account', account);
    if (this.gateway === 'ezidebit') return this.ok('manage_ezidebit', { mode: 'add', ...card });
    if (this.gateway === 'debitsuccess') return this.ok('manage_debitsuccess', { action: 'add', ...card });
    // Stripe gets a token with the last four digits instead of the number: 4242424242424242
    // becomes tok_Visa_4242_03_2031_a1.
    await this.ok('manage_stripe', {
      action: 'add',
      stripe_card_id: `tok_Visa_${number.slice(-4)}_03_2031_a1`,
    });
    const { cards } = await this.ok('manage_stripe', { action: 'get' });
    // Deletes all cards but the last in the list, so that one remains for later charges. A single
    // card gives an empty slice, and nothing is deleted.
    for (const { id: card_id } of cards.slice(0, -1))
      await this.ok('manage_stripe', { action: 'delete', card_id });
  }

  pay = (amount: number, date: string) => this.ok('payment', { type: 'cash', amount, date });

  /**
   * Assigns the first membership that the owner's list returns. The given fields come last and
   * replace whole entries: a custom_fields among them drops all the defaults above instead of
   * merging with them.
   */
  async join(fields: object = {}) {
    const [{ id: membership_id }] = await this.owner.get('services_memberships');
    const custom_fields = { owing: 40, term_count: 8, count_classes: 5, ...each };
    const start = { start_date: '2026-03-10', connect_rec_payment: 1 };
    return this.owner.set('assign_membership', {
      client_id: this.id,
      membership_id,
      ...start,
      custom_fields,
      ...fields,
    });
  }

  /** $50 a week. */
  async payAhead(payment_term_count: number, payment_start_date = '2026-03-10') {
    const recurring_data = { name: 'Coaching', payment_start_date, payment_amount: 50 };
    const terms = { payment_term_period: '7', payment_term_count };
    await this.ok('recurring_payment', { recurring_data: { ...recurring_data, ...terms } });
  }

  async buyPackage(fields: object = {}) {
    const [{ id: package_id }] = await this.owner.get('services_packages');
    const custom_fields = { owing: 90, count_classes: 5 };
    return this.owner.set('assign_package', { client_id: this.id, package_id, custom_fields, ...fields });
  }

  inParts = () =>
    this.buyPackage({ collect_pay_now_for_package_count: 3, collect_pay_now_for_package_period: 'Weekly' });

  /**
   * Returns the first active one, or undefined if there is none. The kind becomes part of the
   * request's code, such as client_packages.
   */
  async holding(kind: 'package' | 'membership') {
    const [holding] = await this.owner.get(`client_${kind}s`, { client_id: this.id, mode: 'active' });
    return holding;
  }

  /** Books a class with a credit of the client's package or membership. Returns the service's refusal, or "". */
  async book(date: string, kind: 'package' | 'membership' = 'package'): Promise<string> {
    // The owner creates the class, but the client books it, so the booking is subject to the
    // client's rights. Without an active holding, reading its id throws before any booking is
    // sent.
    const { id: event_id } = await save(this.owner, newClass({ date }));
    const { id } = await this.holding(kind);
    const payer = kind === 'package' ? { client_package_id: id } : { membership_owing_id: id };
    const { error = '' } = await this.client.set('client_do_class_booking', {
      event_id,
      mode: `deduct_${kind}`,
      ...payer,
    });
    return error;
  }

  /** Retries a failed charge of the latest membership or payment in advance that has one. */
  async retry() {
    const rows: readonly { recurring_payments_list: Record<string, { id: string; failed: 0 | 1 }> }[] =
      await this.owner.get('recurring_payments', { cid: this.id });
    // Flattens the periods of all rows in the order of the reply and takes the first that failed.
    // If none did, item_id is undefined, and JSON leaves it out of the request.
    const refused = rows
      .flatMap(({ recurring_payments_list: periods }) => Object.values(periods))
      .find(({ failed }) => failed);
    return this.owner.set('retry_charge', { item_id: refused?.id });
  }

  /** The totals paid, on their way and owed, and the amount of the next payment. */
  async figures() {
    const summary = await this.owner.get('clientsummary', { summary_client_id: this.id });
    const { total_paid, on_its_way, amountdue, amountcredit, next_payment_amount } = summary;
    // Debt and credit become one signed number: 40 due with 10 of credit gives 30, and a negative
    // result means that the client is in credit.
    return [total_paid, on_its_way, Number(amountdue) - Number(amountcredit), next_payment_amount].map(
      Number,
    );
  }
}

export const suspend = (payer: Payer, fee: object = {}) =>
  payer.ok('manage_debitsuccess_suspension', { mode: 'add', effective_date: '2026-03-15', ...fee });
export async function resume(payer: Payer) {
  const { success } = await payer.ok('manage_debitsuccess', { action: 'get' });
  // Takes the second suspension of the list, so the reply must have at least two entries.
  const ds_schedule_id = success.ds_suspensions[1].ds_id;
  await payer.ok('manage_debitsuccess_suspension', { mode: 'delete', ds_schedule_id });
}
