import { format, startOfMonth, subMonths } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import type { Collection, Stored } from '../core/store.ts';
import { agreedOn, INVOICE, invoices, isOwn, priceBy, totalOf } from './invoice-record.ts';
import type { Invoice } from './invoice-record.ts';
import { accountOf, accounts, onAccountOf } from './whose-money.ts';

/**
 * What a client was charged: for a sale, a reconciled booking, or by hand. What is owed for it, `ledgerOf` knows: invoices
 * may have agreed on another price.
 */
export interface Charge {
  readonly client_id: string;
  /** The account on which it stays, since its client has left the family. */
  readonly account_id?: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  readonly amount: number;
  readonly description: string;
  readonly category_id: string;
  /** The booking, package, product or period that it is for, by the id that a line of an invoice has. */
  readonly item_id?: string;
  readonly is_suspension_fee?: 1;
}

/** Money that comes in or goes out on a day. */
export type Move = Pick<Charge, 'date' | 'amount'>;

/** What a client has paid. */
export interface Payment {
  readonly client_id: string;
  /** As for a charge. */
  readonly account_id?: string;
  readonly date: string;
  readonly amount: number;
  readonly category_id: string;
  /** "cash" or another payment type's value. */
  readonly type: string;
  readonly notes: string;
  readonly refunded: 0 | 1;
  readonly refunded_amount: number;
  /** When it went back: "yyyy-MM-dd HH:mm:ss" */
  readonly refunded_on?: string;
  /** The refunds before the latest one, if it was refunded in parts. */
  readonly earlier_refunds?: readonly Move[];
  /** The payment provider's word for how it went; "" for what was taken by hand, and for what simply went well. */
  readonly status: string;
  readonly email_receipt: 0 | 1;
  /** For what it was taken, by the id that its charge has; nothing for what was paid at the desk, or into the balance. */
  readonly item_id?: string;
  /** How the number of the card or account ends that it was taken from: that one answers, whatever is stored by then. */
  readonly taken_from?: string;
  /** Taken by itself, again and again. */
  readonly is_recurring?: boolean;
  /** The client has made it, and may be promised a receipt once it has come. */
  readonly by_client?: boolean;
  /** When the provider tries again to take it, and how often it has. */
  readonly retry_on?: string | null;
  readonly retries?: number;
  /** The payment of which this is the rest: the provider's retry collected only what was owed. */
  readonly rest_of?: string;
  /** Since this day it was to be retried, but nothing was owed. */
  readonly settled_since?: string | null;
}

export function newPayment(
  values: Partial<Payment> & Pick<Payment, 'client_id' | 'date' | 'amount'>,
): Payment {
  return {
    category_id: '',
    type: 'cash',
    notes: '',
    refunded: 0,
    refunded_amount: 0,
    status: '',
    email_receipt: 0,
    ...values,
  };
}

const [CHARGE, PAYMENT] = ['charge', 'payment'];
export const FORMER_CLIENT = 'former_client';
/** The kinds of record that outlast the client whom they are about. */
export const BOOKS = [CHARGE, PAYMENT, INVOICE, FORMER_CLIENT];
export const charges = (context: Context): Collection<Charge> => context.collection(CHARGE);
export const payments = (context: Context): Collection<Payment> => context.collection(PAYMENT);

/** Charges for an item that has been stored already, with its id as `item_id`. Returns null for free items. */
export const addCharge = (context: Context, charge: Charge): string | null =>
  charge.amount ? charges(context).add(charge).id : null;

/** What is owed for something: its charge may have been corrected or removed since. Without one it costs its price. */
export const owedIn = (context: Context, chargeId: string | null, price: number): number =>
  chargeId ? (charges(context).find(chargeId)?.amount ?? 0) : price;

/** Does nothing if the charge has already been removed. */
export function removeCharge(context: Context, id: string | null): void {
  if (charges(context).find(id)) charges(context).remove(id);
}

/** Words of the payment providers, and what they mean. */
const ON_ITS_WAY = new Map<string, string>(
  Object.entries({
    [PaymentTypeConstants.PENDING_STATUS]: 'The payment has yet to be confirmed.',
    'Pending submission': 'The bank is asked on the next working day.',
    'Pending to sent': 'The bank is asked on the next working day.',
    Waiting: 'The bank has been asked.',
  }),
);
export const FAILED = 'Failed';
export const CANCELLED = 'Cancelled';
const NOTHING_CAME = new Map<string, string>(
  Object.entries({
    [FAILED]: 'The payment was refused.',
    [CANCELLED]: 'The payment was cancelled before the bank was asked.',
    'Late failure settled': 'The bank has taken the money back.',
    Fatal_dishonour: 'The bank refuses payments from this account.',
  }),
);

export const isPending = ({ status }: Payment) => ON_ITS_WAY.has(status);
export const hasFailed = ({ status }: Payment) => NOTHING_CAME.has(status);

export function explain({ status, retry_on }: Payment): string {
  const text = ON_ITS_WAY.get(status) ?? NOTHING_CAME.get(status) ?? '';
  return retry_on
    ? `${text} It is tried again on ${format(dateOf(retry_on), 'd MMM yyyy')} if it is still owed.`
    : text;
}

/** What has reached the business and is still there. */
export const received = (payment: Payment) =>
  isPending(payment) || hasFailed(payment) ? 0 : addMoney(payment.amount, -payment.refunded_amount);

/** The refunds of a payment, each with its day and a positive amount. */
export function refundsOf(payment: Payment): readonly Move[] {
  const { date, refunded_amount, refunded_on = date, earlier_refunds = [] } = payment;
  const amount = addMoney(refunded_amount, ...earlier_refunds.map((earlier) => -earlier.amount));
  return amount ? [...earlier_refunds, { date: refunded_on, amount }] : earlier_refunds;
}

/** What came in by payments and what went back, each on its day. */
export const movesIn = (rows: readonly Payment[]): readonly Move[] =>
  rows
    .filter((payment) => !isPending(payment) && !hasFailed(payment))
    .flatMap((payment) => [
      { date: payment.date, amount: payment.amount },
      ...refundsOf(payment).map(({ date, amount }) => ({ date, amount: -amount })),
    ]);

/** Something that is sold to a client. */
export interface Thing {
  readonly id: string;
  readonly client_id: string;
  readonly charge_id: string | null;
}

/** The payments for an item that are still on its account: not refused, refunded or moved to another client. */
export function takenFor(context: Context, { id, client_id, charge_id }: Thing): readonly Stored<Payment>[] {
  const taken = payments(context).where(
    (payment) => payment.item_id === id && (isPending(payment) || received(payment) > 0),
  );
  if (!taken.length) return taken;
  const accountFor = accounts(context);
  const account = accountFor(charges(context).find(charge_id) ?? { client_id });
  return taken.filter((payment) => accountFor(payment) === account);
}

/** Everything that was charged to a client's account or paid into it. */
export interface Ledger {
  readonly charges: readonly Stored<Charge>[];
  readonly payments: readonly Stored<Payment>[];
}

/**
 * All that is owed on one account: its charges at the prices that invoices have agreed on, and for each invoice what the lines
 * of the business's own come to. A discount takes off no more than is charged of what it is for.
 */
function owedOn(
  charged: readonly Stored<Charge>[] = [],
  billed: readonly Stored<Invoice>[] = [],
): readonly Stored<Charge>[] {
  if (!billed.length) return charged;
  const agreed = agreedOn(billed);
  const items = new Map<string, number[]>(billed.map(({ id }) => [id, []]));
  const rows = charged.map((charge) => {
    const found = agreed.get(charge.item_id ?? '');
    if (!found) return charge;
    const amount = priceBy(found, charge.amount);
    items.get(found.invoice.id)?.push(amount);
    return { ...charge, amount };
  });
  const own = billed.map((invoice) => {
    const { id, client_id, account_id, date, prefix, number, charged_before = 0 } = invoice;
    const lines = invoice.lines.filter(isOwn);
    const amount = addMoney(totalOf({ lines }), -charged_before);
    const what = lines.map(({ description }) => description).join('; ');
    return {
      ...{ id, client_id, ...(account_id && { account_id }), date, category_id: '' },
      amount: Math.max(amount, -addMoney(...(items.get(id) ?? []), Math.max(0, charged_before))),
      description: `Invoice #${prefix}${number}: ${what}`.slice(0, LONGEST),
    };
  });
  return [...rows, ...own.filter(({ amount }) => amount)];
}

const LONGEST = 500;

/** What a client's account owes and has paid. Use this instead of the stored charges. */
export function ledgerOf(context: Context, clientId: string): Ledger {
  const isTheirs = onAccountOf(context, clientId);
  return {
    charges: owedOn(charges(context).where(isTheirs), invoices(context).where(isTheirs)),
    payments: payments(context).where(isTheirs),
  };
}

/** What is owed by account, and on all of them. */
function allOwed(context: Context) {
  const accountFor = accounts(context);
  const charged = Map.groupBy(charges(context).all(), accountFor);
  const billed = Map.groupBy(invoices(context).all(), accountFor);
  const on = (account: string) => owedOn(charged.get(account), billed.get(account));
  return { on, all: () => [...new Set([...charged.keys(), ...billed.keys()])].flatMap(on) };
}

/** All charges with the amounts that are owed, which invoices may have changed. */
export const chargesOwed = (context: Context): readonly Stored<Charge>[] => allOwed(context).all();

/** The same as `ledgerOf` for many clients, calculated at once. */
export function ledgers(context: Context): (clientId: string) => Ledger {
  const owed = allOwed(context);
  const paid = Map.groupBy(payments(context).all(), accounts(context));
  return (clientId) => {
    const account = accountOf(context, clientId);
    return { charges: owed.on(account), payments: paid.get(account) ?? [] };
  };
}

export const chargedIn = (ledger: Ledger) => addMoney(...ledger.charges.map(({ amount }) => amount));
const receivedIn = (rows: readonly Payment[]) => addMoney(...rows.map(received));

/** What has been paid, and takes a bank some days. */
export const pendingTotal = (ledger: Ledger) =>
  addMoney(
    ...ledger.payments.filter(isPending).map(({ amount, refunded_amount }) => amount - refunded_amount),
  );

/**
 * Above 0 the client is in credit, below 0 the client owes. Every screen that shows a balance goes by this. What is on its
 * way pays what is owed, and is no credit before it has come.
 */
export function balanceOf(ledger: Ledger): number {
  const balance = addMoney(receivedIn(ledger.payments), -chargedIn(ledger));
  return balance < 0 ? Math.min(0, addMoney(balance, pendingTotal(ledger))) : balance;
}

/** An amount as the figures of a summary have it, without the currency's sign. */
export const moneyText = (amount: number) => amount.toFixed(2);

/** One of the two: what is due, or what is in credit. With what has been counted though it is still on its way. */
export function dueOf(ledger: Ledger): Record<'amountdue' | 'amountcredit' | 'on_its_way', string | null> {
  const [balance, coming] = [balanceOf(ledger), pendingTotal(ledger)];
  return {
    on_its_way: coming ? moneyText(coming) : null,
    amountdue: balance > 0 ? null : moneyText(Math.abs(balance)),
    amountcredit: balance > 0 ? moneyText(balance) : null,
  };
}

/** A client's money in figures. */
export function reportOf(ledger: Ledger, now: Date): object {
  const last = latestFirst(ledger.payments).find((payment) => received(payment) > 0);
  const [thisMonth, lastMonth] = [timeOf(startOfMonth(now)), timeOf(startOfMonth(subMonths(now, 1)))];
  const moves = movesIn(ledger.payments);
  const receivedFrom = (from: string, to = '9') =>
    moneyText(addMoney(...moves.filter(({ date }) => date >= from && date < to).map(({ amount }) => amount)));
  return {
    total_paid: receivedFrom(''),
    owing_reconciled: moneyText(chargedIn(ledger)),
    ...dueOf(ledger),
    paid_this_month: receivedFrom(thisMonth),
    paid_last_month: receivedFrom(lastMonth, thisMonth),
    last_payment_amount: moneyText(last ? received(last) : 0),
    last_payment_date: last ? format(dateOf(last.date), 'dd MMM, yyyy') : '',
    next_payment_amount: moneyText(0),
    next_payment_date: '',
    total_transactions: ledger.payments.length + ledger.charges.length,
  };
}
