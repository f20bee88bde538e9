/*
 * Builds a payment history on top of the charges that bookings already have, so events and active
 * clients must be in the store first. For each active client it puts older monthly charges in
 * front of the booked ones, groups them by month and settles a month with one payment. The
 * client's position in the list decides amounts, dates, methods and failures. payAtDesk stands
 * apart and settles a single charge.
 */
import { addDays, differenceInCalendarMonths, format, startOfMonth, subDays, subMonths } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { events } from '../events/event-record.ts';
import { charges, hasFailed, newPayment, payments } from '../finances/ledger.ts';
import type { Charge, Payment } from '../finances/ledger.ts';
import { paymentCategories } from '../settings/lists.ts';
import { activeClients } from './people.ts';

/** What clients paid for a month of training before the calendar starts. */
const MONTHLY = [260, 162.5, 340, 89, 117.9, 325];
const BY_HAND = ['cash', 'bank_transfer', 'cash', 'cheque', 'cash', 'other'];

/**
 * Adds a year of monthly payments, the last ones for the bookings in the calendar. Most clients owe nothing, some owe
 * the last month, and some have paid in advance.
 */
export function addPayments(context: Context): void {
  const booked = events(context)
    .all()
    .flatMap(({ bookings }) => bookings.flatMap(({ charge_id }) => charges(context).find(charge_id) ?? []));
  const bookedBy = Map.groupBy(booked, ({ client_id }) => client_id);
  // The month of the first booked charge in store order, or the current month if nothing is
  // booked.
  const calendarStart = startOfMonth(dateOf(booked[0]?.date ?? timeOf(context.now)));
  const [training] = paymentCategories(context).all();
  const category_id = training?.id ?? '';

  for (const [index, client] of activeClients(context).entries()) {
    // Copied because unshift below would otherwise change the grouped list.
    const bills = [...(bookedBy.get(client.id) ?? [])];
    for (let ago = 1; ago <= 10; ago++) {
      const month = subMonths(calendarStart, ago);
      // Compares with the first day of the month, so somebody who joined on 10 March is charged
      // from April on. The loop goes backwards, so earlier months can be skipped as well.
      if (timeOf(month) < client.created_date) break;
      const amount = MONTHLY[index % MONTHLY.length] ?? 0;
      const description = `Personal training, ${format(month, 'MMMM')}`;
      // At most 27 days are added, which keeps the charge inside its month, even in February.
      const charge = { client_id: client.id, date: timeOf(addDays(month, index % 28)), amount, description };
      bills.unshift(charges(context).add({ ...charge, category_id }));
    }
    // The map keeps the order of the bills, so with bookings stored by date the last group is the
    // latest month. Clients 6, 13, 20 and so on leave that one unpaid.
    const months = [...Map.groupBy(bills, ({ date }) => date.slice(0, 7)).values()];
    for (const month of index % 7 === 6 ? months.slice(0, -1) : months)
      payMonth(context, client, index, month);
  }
  addUnusualPayments(context);
}

/** Pays a charge in cash on the same day. */
export function payAtDesk(context: Context, charge_id: string | null): void {
  const charge = charges(context).find(charge_id);
  if (!charge) return;
  const { client_id, date, amount, category_id, description: notes, item_id } = charge;
  payments(context).add(newPayment({ client_id, date, amount, category_id, notes, item_id }));
}

function payMonth(context: Context, client: Stored<Client>, index: number, month: readonly Charge[]): void {
  const last = month.at(-1);
  if (!last) return;
  const { client_id, date, category_id } = last;
  const amount = addMoney(...month.map((charge) => charge.amount));
  // 0 for the current month and negative for months to come, which byProvider treats like recent
  // ones.
  const ago = differenceInCalendarMonths(context.now, dateOf(date));
  const method = client.force_clientpay_type
    ? byProvider(ago, index)
    : { type: BY_HAND[index % BY_HAND.length] };
  // A payment for several charges can't point to the item of just one.
  const item_id = month.length === 1 ? last.item_id : undefined;
  const payment = newPayment({ client_id, date, amount, category_id, item_id, ...method });
  payments(context).add(payment);
  // The failed payment stays in the ledger, and a cash payment of the same amount follows five
  // days later, possibly in the next month.
  if (hasFailed(payment)) {
    const later = timeOf(addDays(dateOf(date), 5));
    payments(context).add({
      ...payment,
      date: later,
      type: 'cash',
      status: '',
      notes: 'Paid after the bank refused',
    });
  }
}

/** The payment method, which depends on the month, as the business has changed its payment provider twice. */
function byProvider(ago: number, index: number): Pick<Payment, 'type' | 'status'> {
  // Positions 2, 3, 10, 11 and so on have the payments with an unusual status.
  const isOdd = [2, 3].includes(index % 8);
  // Months 9 and up use the Ezidebit types, months 5 to 8 GoCardless, and the rest Stripe.
  if (ago > 8) {
    const { CLIENT_EZIDEBIT_CREDIT_CARD_TYPE: card, CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE: bank } = Gateway;
    return { type: index % 2 ? card : bank, status: isOdd && ago === 9 ? 'Fatal_dishonour' : '' };
  }
  if (ago > 4) {
    // Months 7 and 8 aren't in the table and get an empty status.
    const failed = { 5: 'Late failure settled', 6: 'Cancelled' }[ago] ?? '';
    return { type: Gateway.GOCARDLESS, status: isOdd ? failed : '' };
  }
  return { type: Gateway.STRIPE, status: isOdd && ago === 0 ? 'pending' : '' };
}

/** Adds unusual payments and charges, such as refunds and cancellation fees. */
function addUnusualPayments(context: Context): void {
  const clients = activeClients(context);
  // Adds the position to the days so that the dates spread out: index 12 with daysAgo 1 falls 13
  // days ago.
  const by = (index: number, daysAgo = 0) => ({
    client_id: clients[index]?.id ?? '',
    date: timeOf(subDays(context.now, daysAgo + index)),
  });
  const add = (indices: readonly number[], daysAgo: number, amount: number, values: Partial<Payment>) => {
    for (const index of indices)
      payments(context).add(newPayment({ ...by(index, daysAgo), amount, ...values }));
  };
  const refunded = (amount: number) =>
    ({ refunded: 1, refunded_amount: amount, notes: 'Paid twice' }) as const;
  add([0, 6, 14], 8, 58, { type: Gateway.STRIPE, ...refunded(58) });
  add([10, 18], 160, 117.9, { type: Gateway.GOCARDLESS, ...refunded(117.9) });
  add([7, 12, 16, 23, 30], 1, 40, { type: 'bank_transfer', notes: 'Paid in advance' });
  add([4, 15], 0, 65, {
    type: Gateway.GOCARDLESS,
    status: 'Pending submission',
    notes: 'From the old mandate',
  });

  const fee = { amount: 20, description: 'Late cancellation fee', category_id: '' };
  // No payment is added for these charges, so the fee stays open.
  for (const index of [3, 9, 21]) charges(context).add({ ...by(index), ...fee });
}
