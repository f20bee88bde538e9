import { format } from 'date-fns';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { billAnew, isBilled } from '../finances/invoice-record.ts';
import type { InvoiceLine } from '../finances/invoice-record.ts';
import { owedIn } from '../finances/ledger.ts';
import { events, priceOf } from './event-record.ts';
import type { Booking, Event } from './event-record.ts';
import { titleOf } from './settle.ts';

/** What a client's place comes to in money: nothing where a credit pays for it. */
function moneyFor(event: Event, booking: Booking): number {
  if (booking.client_package_id || booking.client_membership_id) return 0;
  if (booking.charged || booking.is_reconciled || event.cancelled) return booking.charged;
  return priceOf(event);
}

/** The same as the books have it, where its charge was corrected. */
export const placeInMoney = (context: Context, event: Event, booking: Booking): number =>
  owedIn(context, booking.charge_id, moneyFor(event, booking));

/** The invoice is its main account's, so that a family's member has to be named. */
function memberNamed(context: Context, clientId: string): string[] {
  const client = context.clients.find(clientId);
  return client?.parent_family_account_id ? [fullName(client)] : [];
}

export const placeOnInvoice = (
  context: Context,
  event: Event,
  booking: Booking,
): Pick<InvoiceLine, 'description' | 'charge'> => ({
  description: [
    titleOf(context, event),
    format(dateOf(event.date), 'd MMMM yyyy, h:mm aaa'),
    ...memberNamed(context, booking.client_id),
  ].join(', '),
  charge: placeInMoney(context, event, booking),
});

/** Whether an invoice bills a place in it. */
export const isOnInvoice = (context: Context, event: Event): boolean =>
  isBilled(
    context,
    InvoiceConstants.ITEM_TYPE_EVENT,
    event.bookings.map(({ id }) => id),
  );

/**
 * Carries what has become of these events into the invoices that bill them. Who doesn't come any more is billed no more, and
 * a price that was agreed on the invoice stays when only the time is another.
 */
export function billPlacesAnew(context: Context, before: readonly Stored<Event>[]): void {
  const places = before.flatMap((old) => {
    const event = events(context).find(old.id);
    return old.bookings.map((place) => {
      const booking = event?.bookings.find(({ id }) => id === place.id);
      if (!event || !booking) return [place.id, null] as const;
      const [was, is] = [placeOnInvoice(context, old, place), placeOnInvoice(context, event, booking)];
      const description = is.description !== was.description && { description: is.description };
      // Its charge in the books is the same for both.
      const isPriced = moneyFor(event, booking) !== moneyFor(old, place);
      return [place.id, { ...description, ...(isPriced && { charge: is.charge }) }] as const;
    });
  });
  billAnew(context, InvoiceConstants.ITEM_TYPE_EVENT, new Map(places));
}
