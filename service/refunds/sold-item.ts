import { markup } from '../../src/app/core/records/markup.ts';
import { spotsUnpaidAfter, bookingText } from '../booking-payments/unpaid-bookings.ts';
import { FREE, settle } from '../booking-payments/settle.ts';
import { changeBooking, removeBookings } from '../bookings/change-bookings.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { SELL_PERMISSION } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { titleOf, events, openPriceOf } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { hidesPrices, mayEdit, mayReconcile } from '../events/event-rights.ts';
import { BOOKING_CANCELLED, notify } from '../events/notify.ts';
import { accounts } from '../finances/account-of.ts';
import { charges, ledgerOf, received, removeCharge } from '../finances/ledger.ts';
import type { Charge, Payment } from '../finances/ledger.ts';
import { paidItems } from '../finances/paid-items.ts';
import { send } from '../messaging/send.ts';
import { saveMembership } from '../packages/membership-periods.ts';
import { paymentOf } from '../packages/period-payments.ts';
import { NO_PAUSE } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import type { ClientPackage, CreditUse, Holding, PaymentPeriod } from '../packages/records.ts';

/** The item or event that a payment was for, if the client still has it. */
interface Sold {
  /** Lets the app confirm that the user was asked about this item, not one sold since. */
  readonly id: string;
  readonly name: string;
  /** The package's credits that were used for past events. They cost nothing if its charge is removed. */
  readonly used?: number;
  /** The event is over, or the package or membership has ended: only the charge can be removed. */
  readonly is_over?: 1;
  /** Bookings that the package or membership would have paid for. They are kept, at the normal price. */
  readonly booked?: readonly string[];
  /** Ends the package or membership, or cancels the booking, removes its charge and notifies the client. */
  readonly end: () => void;
}

/** A package, membership or product that the client has bought. */
type Item = Omit<Sold, 'id'>;

export function soldWith(context: Context, payment: Stored<Payment>): Sold | undefined {
  const ledger = ledgerOf(context, accounts(context)(payment));
  const id = payment.item_id ?? paidItems(ledger).get(payment.id);
  if (!id) return undefined;
  const [charge] = charges(context).where(({ item_id }) => item_id === id);
  if (!context.allowed(SELL_PERMISSION)) return spotSold(context, id, payment);
  const item = packageSold(context, id) ?? membershipSold(context, id, charge) ?? productSold(context, id);
  if (!item) return spotSold(context, id, payment) ?? chargeLeft(context, id, charge);
  const end = () => {
    item.end();
    removeCharge(context, charge?.id ?? null);
    if (item.booked) notifyOfRefund(context, payment, item);
  };
  const name = item.used ? `${item.name} (${item.used} used)` : item.name;
  return { ...item, id, name, end };
}

/** For a removed client, only the charge is left. */
function chargeLeft(context: Context, id: string, charge: Stored<Charge> | undefined): Sold | undefined {
  if (!charge || context.clients.find(charge.client_id)) return undefined;
  return { id, name: charge.description, end: () => removeCharge(context, charge.id) };
}

function packageSold(context: Context, id: string): Item | undefined {
  const pack = clientPackages(context).find(id);
  if (!pack || pack.deleted) return undefined;
  const type = isRunning(pack) ? 'cancelled' : pack.type;
  const ended = { type, deleted: 1, renew: 0, charge_id: null, instalments: [] } as const;
  const end = () => void clientPackages(context).change(pack.id, ended);
  const booked = pricedBookings(context, pack, end);
  const open = openUses(context, pack);
  const isOver = !isRunning(pack) && !open;
  const used = pack.uses.length - open;
  return { name: pack.name, used, booked, ...(isOver && { is_over: 1 }), end };
}

/** The id is that of the membership if it was paid upfront, or else that of one of its periods. */
function membershipSold(context: Context, id: string, charge: Stored<Charge> | undefined): Item | undefined {
  const isSold = (item: { readonly id: string }) => item.id === id;
  const [membership] = clientMemberships(context).where(
    (holding) =>
      (isRunning(holding) || charge !== undefined) && (isSold(holding) || holding.periods.some(isSold)),
  );
  if (!membership) return undefined;
  const end = () => {
    const ended = { type: 'cancelled', cancelled_on: timeOf(context.now), ...NO_PAUSE } as const;
    const isPaid = (period: PaymentPeriod) => !isSold(period) && paymentOf(context, period) === 'paid';
    const isRefunded = (period: PaymentPeriod) => isSold(membership) || isSold(period);
    saveMembership(context, membership, {
      ...(isRunning(membership) && ended),
      periods: membership.periods.map((period) =>
        isRefunded(period) ? { ...period, skip_credits: 1 } : period,
      ),
      // The client can use the promo code again if nothing else was paid with it.
      ...(!membership.periods.some(isPaid) && { discount_id: null }),
    });
  };
  const booked = pricedBookings(context, membership, end);
  const isOver = !isRunning(membership) && booked.length === 0;
  return { name: membership.membership_name, booked, ...(isOver && { is_over: 1 }), end };
}

function productSold(context: Context, id: string): Item | undefined {
  const product = clientProducts(context).find(id);
  return product && { name: product.name, end: () => clientProducts(context).remove(product.id) };
}

/** Describes the bookings that the client has to pay for after this change: "Yoga, Thu 5 Mar 2026, 10:00 AM: $20.00" */
const pricedBookings = (context: Context, holding: Holding, change: () => unknown): string[] =>
  spotsUnpaidAfter(context, holding, change).map((spot) => {
    const price = hidesPrices(context) ? '' : `: ${context.price(openPriceOf(spot.event, spot.booking))}`;
    return `${bookingText(context, holding, spot)}${price}`;
  });

/** How many credits of a package are used for bookings that aren't reconciled yet. */
function openUses(context: Context, { id, client_id, uses }: Stored<ClientPackage>): number {
  // Several family members can be booked into one event.
  const isOpen = (use: CreditUse) =>
    events(context)
      .find(use.event_id)
      ?.bookings.some(
        (booking) =>
          booking.client_package_id === id &&
          booking.client_id === (use.client_id ?? client_id) &&
          !booking.is_reconciled,
      );
  return uses.filter(isOpen).length;
}

function notifyOfRefund(context: Context, payment: Payment, { name, booked = [] }: Item): void {
  const client = context.clients.find(payment.client_id);
  if (!client) return;
  const subject = `Your ${name} has ended`;
  const lines = booked.length ? ['These bookings stay, at the normal price:', ...booked] : [];
  const text = [`${subject}, and ${context.price(received(payment))} has been refunded.`, ...lines]
    .map((line) => markup`${line}`)
    .join('<br/>');
  send(context, client, { type: 'email', subject, text, is_read: 0 }, { topic: 'packages_memberships' });
}

function spotSold(context: Context, id: string, payment: Payment): Sold | undefined {
  const isSold = (booking: Booking) => booking.id === id;
  const event = events(context)
    .all()
    .find(({ bookings }) => bookings.some(isSold));
  const spot = event?.bookings.find(isSold);
  if (!event || !spot) return undefined;
  const name = `${titleOf(context, event)}, ${whenOf(event)}`;
  if (spot.is_reconciled) {
    const free = (booking: Booking) => settle(context, event, booking, FREE);
    const end = () => void changeBooking(context, event, spot.id, free);
    return mayReconcile(context, event) && spot.charged ? { id, name, is_over: 1, end } : undefined;
  }
  // What a cancelled event cost has already become credit.
  if (event.cancelled || !mayEdit(context, event)) return undefined;
  return {
    id,
    name,
    end: () => {
      const more = `${context.price(received(payment))} has been refunded.`;
      if (event.date > timeOf(context.now))
        notify(context, event, [spot.client_id], { says: BOOKING_CANCELLED, more, isImportant: true });
      removeBookings(context, event, [spot]);
      moveUp(context);
    },
  };
}
