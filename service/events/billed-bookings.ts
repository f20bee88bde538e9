import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { fullName } from '../core/people.ts';
import { invoices, isBilling } from '../finances/invoice-record.ts';
import type { InvoiceLine } from '../finances/invoice-record.ts';
import { amountOwed, charges } from '../finances/ledger.ts';
import { events, openPriceOf } from './event-record.ts';
import type { Booking, Event } from './event-record.ts';
import { FREE, settle, titleOf } from './settle.ts';

/** A client's price for an event in money: 0 if a credit pays for it. */
function moneyFor(event: Event, booking: Booking): number {
  if (booking.client_package_id || booking.client_membership_id) return 0;
  if (booking.charged || booking.is_reconciled || event.cancelled) return booking.charged;
  return openPriceOf(event, booking);
}

/** The amount owed for a booking, including corrections to its charge. */
export const amountForBooking = (context: Context, event: Event, booking: Booking): number =>
  amountOwed(context, booking.charge_id, moneyFor(event, booking));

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
 * line keeps its price and description. Clients who were taken off an event still owe it, but nobody owes an event that
 * a shorter series no longer has. The user was only asked if the first event is on an invoice.
 */
export function keepInvoiceLines(context: Context, before: readonly Stored<Event>[]): void {
  const isAsked = before[0] && isOnInvoice(context, before[0]);
  const leave = (line: InvoiceLine): InvoiceLine => {
    const isIts = ({ id }: Booking) => id === line.item_id;
    const withIts = ({ bookings }: Event) => bookings.some(isIts);
    const old = before.find(withIts);
    const previous = old?.bookings.find(isIts);
    if (!old || !previous) return line;
    const cost = amountForBooking(context, old, previous);
    const description = line.date === old.date ? line.description : invoiceText(context, old, previous);
    const [event] = events(context).where(withIts);
    const booking = event?.bookings.find(isIts);
    if (event && booking) {
      const charge = line.cost === cost ? line.charge : cost;
      return {
        ...line,
        cost: amountForBooking(context, event, booking),
        date: event.date,
        charge,
        description,
      };
    }
    const isOwed = isAsked && cost && !previous.charge_id && events(context).find(old.id);
    if (isOwed) settle(context, old, previous, { ...FREE, charged: cost });
    return { ...line, description };
  };
  for (const { id, lines } of invoices(context).where(isBilling(idsIn(before))))
    invoices(context).change(id, { lines: lines.map(leave) });
}

/** Clients who were taken off an event only owe it while it is on an invoice. Call this after these lines were removed. */
export function dropFormerBookings(context: Context, lines: readonly InvoiceLine[]): void {
  const former = events(context)
    .where(({ former_bookings }) => Boolean(former_bookings?.length))
    .flatMap(({ former_bookings = [] }) => former_bookings.map(({ id }) => id))
    .filter((id) => lines.some(({ item_id }) => item_id === id))
    .filter((id) => !invoices(context).where(isBilling(new Set([id]))).length);
  for (const { id } of charges(context).where(({ item_id = '' }) => former.includes(item_id)))
    charges(context).remove(id);
}
