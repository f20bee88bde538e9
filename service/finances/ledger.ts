import { format } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import { invoicedPrices, INVOICE, invoices, isCustomItem, priceBy, totalOf } from './invoice-record.ts';
import type { Invoice } from './invoice-record.ts';
import { accountOf, accounts, onAccountOf } from './account-of.ts';

/**
 * An amount charged to a client: for a sale, for a reconciled booking, or by hand. To find out what is owed
 * for it, use `ledgerOf`, as an invoice may have a different price.
 */
export interface Charge {
  readonly client_id: string;
  /** The account that it stays on if the client has left the family. */
  readonly account_id?: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  readonly amount: number;
  readonly description: string;
  readonly category_id: string;
  /** The id of the booking, package, product or period, as in invoice lines. */
  readonly item_id?: string;
  readonly is_suspension_fee?: 1;
  /** For a client who was taken off an event, but still owes it for as long as it is on an invoice. */
  readonly is_owed_by_invoice?: 1;
}

/** Money received or refunded on a day. */
export type Move = Pick<Charge, 'date' | 'amount'>;

export interface Payment {
  readonly client_id: string;
  /** As in `Charge`. */
  readonly account_id?: string;
  readonly date: string;
  /** When a trainer entered it, and the trainer's id. Missing for other payments, such as the client's own. */
  readonly added_on?: string;
  readonly added_by?: string | null;
  readonly amount: number;
  readonly category_id: string;
  /** "cash" or another payment type's value. */
  readonly type: string;
  readonly notes: string;
  readonly refunded: 0 | 1;
  readonly refunded_amount: number;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly refunded_on?: string;
  /** The refunds before the latest one, if it was refunded in parts. */
  readonly earlier_refunds?: readonly Move[];
  /** The payment provider's status. "" for a successful payment, or one recorded by hand. */
  readonly status: string;
  readonly email_receipt: 0 | 1;
  /**
   * The id of the item that was paid for, as in the item's charge. Missing if the payment was recorded by
   * hand or paid into the balance.
   */
  readonly item_id?: string;
  /**
   * The id of the item that the trainer recorded this payment for, at the sale or later, or that the client paid with PayPal. If
   * the item is removed, the payment stays in the balance.
   */
  readonly sold_id?: string | null;
  /**
   * The last digits of the card or account that was charged, even if the client has since stored another one.
   */
  readonly taken_from?: string;
  /**
   * The id of that card or account. Null if the client's last one was removed before the payment had arrived. Older payments don't
   * have it.
   */
  readonly method_id?: string | null;
  /** If it is an instalment of a package: the day on which it was due. Cleared once it has to be collected again. */
  readonly instalment_date?: string;
  /** Taken automatically, at regular intervals. */
  readonly is_recurring?: boolean;
  /** Made by the client, who may get a receipt once it has arrived. */
  readonly by_client?: boolean;
  /** When the provider will retry the payment. `retries` counts the attempts so far. */
  readonly retry_on?: string | null;
  readonly retries?: number;
  /** The id of the original payment, if a retry collected only a part of it because less was owed. */
  readonly rest_of?: string;
  /** Since this date, no retry has been needed, as nothing is owed. */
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
/** The kinds of records that are kept after their client is removed. */
export const BOOKS = [CHARGE, PAYMENT, INVOICE, FORMER_CLIENT];
export const charges = (context: Context): Collection<Charge> => context.collection(CHARGE);
export const payments = (context: Context): Collection<Payment> => context.collection(PAYMENT);

/** Charges for an item that is already stored, with its id as `item_id`. Returns null for free items. */
export const addCharge = (context: Context, charge: Charge): string | null =>
  charge.amount ? charges(context).add(charge).id : null;

/**
 * The amount owed for an item: its charge, which may have been corrected or removed, or its price if not
 * charged yet.
 */
export const amountOwed = (context: Context, chargeId: string | null, price: number): number =>
  chargeId ? (charges(context).find(chargeId)?.amount ?? 0) : price;

/** Does nothing if the charge has already been removed. */
export function removeCharge(context: Context, id: string | null): void {
  if (charges(context).find(id)) charges(context).remove(id);
}

/** Explains the statuses that payment providers use for pending payments. */
const PENDING_STATUSES = new Map<string, string>(
  Object.entries({
    [PaymentTypeConstants.PENDING_STATUS]: "The payment hasn't been confirmed yet.",
    'Pending submission': 'The payment will be sent to the bank on the next working day.',
    'Pending to sent': 'The payment will be sent to the bank on the next working day.',
    Waiting: 'The payment has been sent to the bank.',
  }),
);
export const FAILED = 'Failed';
export const CANCELLED = 'Cancelled';
const FAILED_STATUSES = new Map<string, string>(
  Object.entries({
    [FAILED]: 'The payment was refused.',
    [CANCELLED]: 'The payment was cancelled before it was sent to the bank.',
    'Late failure settled': 'The bank has taken the money back.',
    Fatal_dishonour: 'The bank refuses payments from this account.',
  }),
);

export const isPending = ({ status }: Payment) => PENDING_STATUSES.has(status);
export const hasFailed = ({ status }: Payment) => FAILED_STATUSES.has(status);
/** Whether the money has arrived, even if it was refunded since. */
export const isReceived = (payment: Payment) => !isPending(payment) && !hasFailed(payment);
/** Whether a declined payment is left to the client: the provider doesn't retry it, and the business didn't cancel it. */
export const isGivenUp = (payment: Payment) =>
  hasFailed(payment) && payment.status !== CANCELLED && !payment.retry_on;

export function explain({ status, retry_on }: Payment): string {
  const text = PENDING_STATUSES.get(status) ?? FAILED_STATUSES.get(status) ?? '';
  return retry_on
    ? `${text} It will be tried again on ${format(dateOf(retry_on), 'd MMM yyyy')} if it is still owed.`
    : text;
}

/** The amount of a payment without what was refunded. */
export const keptOf = ({ amount, refunded_amount }: Payment) => addMoney(amount, -refunded_amount);

/** The amount received and not refunded. */
export const received = (payment: Payment) => (isReceived(payment) ? keptOf(payment) : 0);

/** The refunds of a payment, each with its day and a positive amount. */
export function refundsOf(payment: Payment): readonly Move[] {
  const { date, refunded_amount, refunded_on = date, earlier_refunds = [] } = payment;
  const amount = addMoney(refunded_amount, ...earlier_refunds.map((earlier) => -earlier.amount));
  return amount ? [...earlier_refunds, { date: refunded_on, amount }] : earlier_refunds;
}

/** The amounts received and refunded, each with its date. Refunds are negative. */
export const movesIn = (rows: readonly Payment[]): readonly Move[] =>
  rows
    .filter(isReceived)
    .flatMap((payment) => [
      { date: payment.date, amount: payment.amount },
      ...refundsOf(payment).map(({ date, amount }) => ({ date, amount: -amount })),
    ]);

/** An item sold to a client. */
export interface SoldItem {
  readonly id: string;
  readonly client_id: string;
  readonly charge_id: string | null;
}

/** The payments for an item that are still on its account, without failed and refunded ones. */
export function paymentsForItem(
  context: Context,
  { id, client_id, charge_id }: SoldItem,
): readonly Stored<Payment>[] {
  const taken = payments(context).where(
    (payment) => payment.item_id === id && (isPending(payment) || received(payment) > 0),
  );
  if (!taken.length) return taken;
  const accountFor = accounts(context);
  const account = accountFor(charges(context).find(charge_id) ?? { client_id });
  return taken.filter((payment) => accountFor(payment) === account);
}

/** The id of the item that a payment was for, if that is known. */
export const paidItemId = ({ item_id, sold_id }: Pick<Payment, 'item_id' | 'sold_id'>) => item_id ?? sold_id;

/** Everything that was charged to a client's account or paid into it. */
export interface Ledger {
  readonly charges: readonly Stored<Charge>[];
  readonly payments: readonly Stored<Payment>[];
}

const MAX_LENGTH = 500;

/**
 * The amounts owed on one account: its charges at the prices on invoices, and the total of each invoice's
 * custom items. A discount can't exceed what is charged for the other items on its invoice.
 */
function owedOn(
  charged: readonly Stored<Charge>[] = [],
  billed: readonly Stored<Invoice>[] = [],
): readonly Stored<Charge>[] {
  if (!billed.length) return charged;
  const agreed = invoicedPrices(billed);
  const agreedFor = ({ item_id = '' }: Charge) => agreed.get(item_id);
  const items = charged.map((charge) => ({ ...charge, amount: priceBy(agreedFor(charge), charge.amount) }));
  const itemsByInvoice = Map.groupBy(items, (charge) => agreedFor(charge)?.invoice.id);
  const own = billed.map((invoice) => {
    const { id, client_id, account_id, date, prefix, number } = invoice;
    const lines = invoice.lines.filter(isCustomItem);
    const named = lines.filter(({ description }) => description);
    const what = named.map(({ description }) => description).join('; ');
    const others = (itemsByInvoice.get(id) ?? []).map(({ amount }) => amount);
    return {
      id,
      client_id,
      ...(account_id && { account_id }),
      date,
      category_id: '',
      amount: Math.max(totalOf({ lines }), -addMoney(...others)),
      description: `Invoice #${prefix}${number}${what && `: ${what}`}`.slice(0, MAX_LENGTH),
    };
  });
  return [...items, ...own.filter(({ amount }) => amount)];
}

/** What a client's account owes and has paid. Invoices can change prices, so don't use the stored charges. */
export function ledgerOf(context: Context, clientId: string): Ledger {
  const isTheirs = onAccountOf(context, clientId);
  return {
    charges: owedOn(charges(context).where(isTheirs), invoices(context).where(isTheirs)),
    payments: payments(context).where(isTheirs),
  };
}

/** The amounts owed, for single accounts or for all. */
function allOwed(context: Context) {
  const accountFor = accounts(context);
  const charged = Map.groupBy(charges(context).all(), accountFor);
  const billed = Map.groupBy(invoices(context).all(), accountFor);
  const on = (account: string) => owedOn(charged.get(account), billed.get(account));
  return { on, all: () => [...new Set([...charged.keys(), ...billed.keys()])].flatMap(on) };
}

/** All charges with the amounts that are owed, which invoices may have changed. */
export const chargesOwed = (context: Context): readonly Stored<Charge>[] => allOwed(context).all();

/**
 * Returns a function like `amountOwed`, with the prices on invoices. Lists of what clients have bought show these. Create it
 * once for a whole list.
 */
export function currentPrices(context: Context): (chargeId: string | null, price: number) => number {
  const owed = new Map(chargesOwed(context).map(({ id, amount }) => [id, amount]));
  return (chargeId, price) => (chargeId ? (owed.get(chargeId) ?? 0) : price);
}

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
export const receivedIn = (rows: readonly Payment[]) => addMoney(...rows.map(received));

/** The total of payments that banks haven't completed yet. */
export const pendingIn = (rows: readonly Payment[]) => addMoney(...rows.filter(isPending).map(keptOf));

/**
 * Positive if the client is in credit, negative if the client owes money. Every page that shows a balance
 * uses this. Pending payments reduce what is owed, but only count as credit once received.
 */
export function balanceOf(ledger: Ledger): number {
  const balance = addMoney(receivedIn(ledger.payments), -chargedIn(ledger));
  return balance < 0 ? Math.min(0, addMoney(balance, pendingIn(ledger.payments))) : balance;
}

/** Formats an amount for a summary, without the currency symbol. */
export const moneyText = (amount: number) => amount.toFixed(2);

/** Either the amount due or the credit, and the total of pending payments. */
export function dueOf(ledger: Ledger): Record<'amountdue' | 'amountcredit' | 'on_its_way', string | null> {
  const [balance, pending] = [balanceOf(ledger), pendingIn(ledger.payments)];
  return {
    on_its_way: pending ? moneyText(pending) : null,
    amountdue: balance > 0 ? null : moneyText(Math.abs(balance)),
    amountcredit: balance > 0 ? moneyText(balance) : null,
  };
}
