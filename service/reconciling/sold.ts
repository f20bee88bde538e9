/*
 * Finds what a payment was taken for and prepares the way to take it back. soldWith gets an item
 * id from the payment or the ledger, then tries a package, membership or product, then a booking,
 * and last the bare charge of a removed client. The result carries an end function that holds on
 * to the records found, and nothing changes until the caller runs it. What is found depends on the
 * user's rights: services and bare charges need SELLS, bookings the right to edit or reconcile
 * their event.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { SELLS } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { events, priceOf } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { hidesPrices, mayEdit, mayReconcile } from '../events/event-rights.ts';
import { BOOKING_CANCELLED, notify } from '../events/notices.ts';
import { changePlace, fillPlaces, takeOff } from '../events/places.ts';
import { FREE, settle, titleOf } from '../events/settle.ts';
import { charges, ledgerOf, received, removeCharge } from '../finances/ledger.ts';
import type { Charge, Payment } from '../finances/ledger.ts';
import { paidItems } from '../finances/paid-items.ts';
import { accounts } from '../finances/whose-money.ts';
import { send } from '../messaging/send.ts';
import { comingUses } from '../packages/credits.ts';
import { saveMembership } from '../packages/membership-periods.ts';
import { NO_PAUSE } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import type { ClientPackage } from '../packages/records.ts';

/** What a payment was taken for, while the client still has it. */
export interface Sold {
  /** Tells it from anything else that the payment might be taken to be for later on. */
  readonly id: string;
  /**
   * Shown to staff when they are asked, and used in the subject of the client's email.
   */
  readonly name: string;
  /** It has taken place: it can't be taken back, only cost nothing. */
  readonly is_over?: 1;
  /** What stays booked with it. */
  readonly booked?: readonly string[];
  /** That goes on being paid with it, and doesn't cost its price. */
  readonly stays_paid?: 1;
  /** Takes it back: it gives nothing more, and isn't owed again. Who relies on it hears of that. */
  readonly end: () => void;
}

/**
 * Returns undefined if the payment can't be tied to an item, or if the user has no right to take
 * that item back.
 */
export function soldWith(context: Context, payment: Stored<Payment>): Sold | undefined {
  const ledger = ledgerOf(context, accounts(context)(payment));
  // An item stored on the payment itself wins over the one worked out from the ledger.
  const id = payment.item_id ?? paidItems(ledger).get(payment.id);
  if (!id) return undefined;
  const [charge] = charges(context).where(({ item_id }) => item_id === id);
  const service = context.allowed(SELLS) ? serviceSold(context, id, charge) : undefined;
  const place = service ? undefined : placeSold(context, id);
  // A booking brings its own id and end, so it skips the wrapper below, which removes the charge
  // and writes to the client.
  if (place) return place;
  // Of a client who was removed the books alone still know.
  const isGone = charge && context.allowed(SELLS) && !context.clients.find(charge.client_id);
  const sold = service ?? (isGone && { name: charge.description, end: () => undefined });
  if (!sold) return undefined;
  // The item ends before its charge is removed. An empty booked list still counts as one, so
  // holders of a package or membership are written to even with nothing booked; products and bare
  // charges have no list and send nothing.
  const end = () => {
    sold.end();
    removeCharge(context, charge?.id ?? null);
    if (sold.booked) tellOfRefund(context, payment, sold);
  };
  return { ...sold, id, end };
}

/**
 * Looks for a package, then a membership, then a product. The end functions change the holding
 * alone and leave the charge and the email to soldWith.
 */
function serviceSold(
  context: Context,
  id: string,
  charge: Stored<Charge> | undefined,
): Omit<Sold, 'id'> | undefined {
  const isIt = (held: { readonly id: string }) => held.id === id;
  const [pack] = clientPackages(context).where((held) => isIt(held) && !held.deleted);
  if (pack) {
    // A running package becomes cancelled, while one that has already ended keeps its type. Both
    // are marked deleted and lose their renewal, their open instalments and the link to their
    // charge.
    const type = isRunning(pack) ? 'cancelled' : pack.type;
    const ended = { type, deleted: 1, renew: 0, charge_id: null, instalments: [] } as const;
    const end = () => void clientPackages(context).change(pack.id, ended);
    return { name: pack.name, booked: bookedWith(context, pack), end };
  }
  // The id may be that of the membership or of one of its periods. A membership that has ended
  // still counts while there is a charge for it.
  const [membership] = clientMemberships(context).where(
    (held) => (isRunning(held) || charge !== undefined) && (isIt(held) || held.periods.some(isIt)),
  );
  if (membership) {
    const booked = comingUses(membership, timeOf(context.now));
    const end = () => {
      // One that has already ended isn't saved again; soldWith still removes its charge.
      if (isRunning(membership)) saveMembership(context, membership, { type: 'cancelled', ...NO_PAUSE });
    };
    return { name: membership.membership_name, booked, stays_paid: 1, end };
  }
  const [product] = clientProducts(context).where(isIt);
  // A product is removed outright, unlike a package, whose record stays.
  return product && { name: product.name, end: () => clientProducts(context).remove(product.id) };
}

/** What still waits for the credits of a package. */
function bookedWith(context: Context, { id, client_id, uses }: Stored<ClientPackage>): string[] {
  // Sorting a copy leaves the stored uses in their own order.
  return uses
    .toSorted((one, other) => one.date.localeCompare(other.date))
    .flatMap((use) => {
      const event = events(context).find(use.event_id);
      // Several of a family can be in one event.
      const isOpen = event?.bookings.some(
        (place) =>
          place.client_package_id === id &&
          place.client_id === (use.client_id ?? client_id) &&
          !place.is_reconciled,
      );
      // Left out are uses whose event is gone, and those whose booking is reconciled or no longer
      // paid with this package.
      if (!event || !isOpen) return [];
      const price = hidesPrices(context) ? '' : `: ${context.price(priceOf(event))}`;
      return [`${use.description || titleOf(context, event)}, ${whenOf(event)}${price}`];
    });
}

function tellOfRefund(
  context: Context,
  payment: Payment,
  { name, booked = [], stays_paid }: Omit<Sold, 'id'>,
): void {
  const client = context.clients.find(payment.client_id);
  if (!client) return;
  const subject = `Your ${name} has ended`;
  const terms = stays_paid ? '' : ', and costs its price';
  const lines = booked.length ? [`What you have booked with it stays booked${terms}:`, ...booked] : [];
  // The break is joined in after the lines have gone through markup, so it isn't treated like the
  // names in them.
  const text = [`${subject}, and ${context.price(received(payment))} has been refunded.`, ...lines]
    .map((line) => markup`${line}`)
    .join('<br/>');
  send(context, client, { type: 'email', subject, text, is_read: 0 }, { topic: 'packages_memberships' });
}

/**
 * Searches the bookings of every event for the id, as the payment doesn't say which event it
 * belongs to.
 */
function placeSold(context: Context, id: string): Sold | undefined {
  const isIt = (booking: Booking) => booking.id === id;
  const event = events(context)
    .all()
    .find(({ bookings }) => bookings.some(isIt));
  const place = event?.bookings.find(isIt);
  if (!event || !place) return undefined;
  const name = `${titleOf(context, event)}, ${whenOf(event)}`;
  // A reconciled booking stays in its event, and ending it settles it as free. If it was charged
  // nothing there is nothing to take back, and the result is undefined.
  if (place.is_reconciled) {
    const free = (booking: Booking) => settle(context, event, booking, FREE);
    const end = () => void changePlace(context, event, place.id, free);
    return mayReconcile(context, event) && place.charged ? { id, name, is_over: 1, end } : undefined;
  }
  if (!mayEdit(context, event)) return undefined;
  return {
    id,
    name,
    end: () => {
      // The client is told only about an event that is still to come, and before the booking is
      // taken off.
      if (event.date > timeOf(context.now))
        notify(context, event, [place.client_id], { says: BOOKING_CANCELLED });
      fillPlaces(context, takeOff(context, event, [place]));
    },
  };
}
