import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { titleOf, events, openPriceOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { invoicedPrices, invoices, isBilling, priceBy } from '../finances/invoice-record.ts';
import type { InvoiceLine } from '../finances/invoice-record.ts';
import { amountOwed, charges } from '../finances/ledger.ts';
import { currentlyPaying } from '../packages/pay-with-credits.ts';
import { invoicesFor } from './default-credits.ts';
import { costFor, FREE, settle } from './settle.ts';

/** A paid, reconciled or cancelled booking costs what was charged for it, even if the event's price is another one. */
const isPriceFinal = (event: Event, booking: Booking): boolean =>
  Boolean(booking.charged || booking.is_reconciled || event.cancelled);

/** A client's price for an event in money: 0 if a credit pays for it. */
function moneyFor(context: Context, event: Stored<Event>, booking: Booking): number {
  if (isPriceFinal(event, booking)) return booking.charged;
  return currentlyPaying(context, booking, event) ? 0 : openPriceOf(event, booking);
}

/** The amount owed for a booking, including corrections to its charge. */
export const amountForBooking = (context: Context, event: Stored<Event>, booking: Booking): number =>
  amountOwed(context, booking.charge_id, moneyFor(context, event, booking));

/** The price of a booking on its invoice, or its own price if it isn't on one. */
const invoicedPrice = (context: Context, booking: Booking, price: number): number =>
  priceBy(invoicedPrices(invoicesFor(context, booking)).get(booking.id), price);

/** What a settled booking costs its client. */
export const costOwed = (context: Context, booking: Booking): number =>
  invoicedPrice(context, booking, costFor(context, booking));

/** The price that a client sees for their own booking. */
export const ownPrice = (context: Context, event: Event, booking: Booking): number =>
  isPriceFinal(event, booking)
    ? costOwed(context, booking)
    : invoicedPrice(context, booking, openPriceOf(event, booking));

/**
 * Returns the charge for a spot not settled yet: the invoiced price, or else the event's. A price of 0 on the invoice
 * doesn't count, because the line of a free spot would disappear.
 */
export function chargeFor(context: Context, event: Event, booking: Booking): number {
  const price = openPriceOf(event, booking);
  return invoicedPrice(context, booking, price) || price;
}

/** Describes a booking on an invoice. Invoices go to the master account, so a family's `member` is named. */
export const describeBooking = (title: string, date: string, member = ''): string =>
  [title, format(dateOf(date), 'd MMMM yyyy, h:mm aaa'), member].filter(Boolean).join(', ');

export function invoiceText(context: Context, event: Event, { client_id }: Booking): string {
  const client = context.clients.find(client_id);
  const member = client?.parent_family_account_id ? fullName(client) : '';
  return describeBooking(titleOf(context, event), event.date, member);
}

const idsIn = (all: readonly Event[]) => new Set(all.flatMap(({ bookings }) => bookings.map(({ id }) => id)));

export const isOnInvoice = (context: Context, event: Event): boolean =>
  invoices(context).where(isBilling(idsIn([event]))).length > 0;

/**
 * Invoices normally follow changes to their events. Call this after a change that they should ignore: each
 * line keeps its price and description.
 */
export function keepInvoiceLines(context: Context, before: readonly Stored<Event>[]): void {
  // The user is only asked about invoices if the first event is on one.
  if (before[0] && isOnInvoice(context, before[0]))
    for (const old of before) chargeFormerBookings(context, old);
  const leave = (line: InvoiceLine): InvoiceLine => {
    const old = spotOn(line, before);
    if (!old) return line;
    // What the invoice has shown so far: the price and date as saved, or the later ones if they had changed since.
    const cost = amountForBooking(context, old.event, old.booking);
    const charge = line.cost === cost ? line.charge : cost;
    const description =
      line.date === old.event.date ? line.description : invoiceText(context, old.event, old.booking);
    const saved = spotOn(line, events(context).all());
    if (!saved) return { ...line, description };
    return {
      ...line,
      description,
      charge,
      cost: amountForBooking(context, saved.event, saved.booking),
      date: saved.event.date,
    };
  };
  for (const { id, lines } of invoices(context).where(isBilling(idsIn(before))))
    invoices(context).change(id, { lines: lines.map(leave) });
}

/** Finds the booking that an invoice line is for, with its event. */
function spotOn({ item_id }: InvoiceLine, all: readonly Stored<Event>[]) {
  for (const event of all) {
    const booking = event.bookings.find(({ id }) => id === item_id);
    if (booking) return { event, booking };
  }
  return undefined;
}

/**
 * Clients who were removed from an event still owe it if it is on an invoice, but nobody owes an event that a shorter series
 * no longer has.
 */
function chargeFormerBookings(context: Context, old: Stored<Event>): void {
  const event = events(context).find(old.id);
  if (!event) return;
  const kept = idsIn([event]);
  for (const booking of old.bookings) {
    if (kept.has(booking.id) || booking.charge_id || !invoicesFor(context, booking).length) continue;
    const charged = amountForBooking(context, old, booking);
    if (!charged) continue;
    const { charge_id } = settle(context, old, booking, { ...FREE, charged });
    if (charge_id) charges(context).change(charge_id, { is_owed_by_invoice: 1 });
  }
}

/**
 * Clients who were removed from an event only owe it while it is on an invoice, even if the event is gone. Call this after
 * deleting these lines.
 */
export function dropFormerBookings(context: Context, lines: readonly InvoiceLine[]): void {
  const ids = new Set(lines.map(({ item_id }) => item_id));
  for (const { id, item_id = '' } of charges(context).where((charge) => Boolean(charge.is_owed_by_invoice)))
    if (ids.has(item_id) && !invoices(context).where(isBilling(new Set([item_id]))).length)
      charges(context).remove(id);
}
