import { addDays } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { byDate, events, isFree } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { invoices, isBilling } from '../finances/invoice-record.ts';
import { endsBy, finishPackage } from '../packages/package-sale.ts';
import {
  currentlyPaying,
  defaultCredit,
  hasBothKinds,
  holdingOf,
  paidWith,
} from '../packages/pay-with-credits.ts';
import type { Credit, PaidWith } from '../packages/pay-with-credits.ts';
import { clientPackages, isRunning } from '../packages/records.ts';
import type { Holding } from '../packages/records.ts';
import { heldFor, takesCredits } from './payment-options.ts';
import { FREE, paidAs, settle } from './settle.ts';

export const invoicesFor = (context: Context, { id }: Booking) =>
  invoices(context).where(isBilling(new Set([id])));

/** The trainer can also let credits pay for events that clients can only book with money. */
const canUseCredits = (event: Event, { is_without_credit }: Booking) =>
  takesCredits(event) || (event.use_subscription === 1 && !isFree(event) && !is_without_credit);

/** The credits that could pay for a spot. Invoiced spots use none, as clients pay for them through the invoice. */
const openCredits = (context: Context, event: Stored<Event>, booking: Booking): readonly Credit[] =>
  canUseCredits(event, booking) && !invoicesFor(context, booking).length
    ? heldFor(context, booking.client_id, event, booking)
    : [];

/**
 * Returns the package or membership that pays for a booking if the trainer chooses nothing, or null. Bookings made by
 * clients don't use a credit that causes a renewal, because clients have only read the price. For other bookings, the
 * trainer reads about the renewal.
 */
export function defaultCreditFor(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
): (PaidWith & Pick<Credit, 'renewal'>) | null {
  const used = currentlyPaying(context, booking, event);
  if (used) return { ...paidWith(used), renewal: null };
  const credits = openCredits(context, event, booking);
  return hasBothKinds(credits) ? null : (defaultCredit(credits, () => !booking.is_booked) ?? null);
}

/**
 * Returns the credits that the trainer has to choose from because the client has both a package and a membership.
 * Empty if there is nothing to choose.
 */
export function choicesFor(context: Context, event: Stored<Event>, booking: Booking) {
  if (event.cancelled || booking.is_reconciled || paidAs(context, booking)) return [];
  if (currentlyPaying(context, booking, event)) return [];
  const credits = openCredits(context, event, booking);
  return hasBothKinds(credits) ? credits : [];
}

/** A client's spot that isn't reconciled yet. */
export interface OpenSpot {
  readonly event: Stored<Event>;
  readonly booking: Booking;
}

/** Pays for a spot as reconciling does by default. Returns the package or membership, or undefined for money. */
function payByDefault(context: Context, { event, booking }: OpenSpot): Holding | undefined {
  if (paidAs(context, booking)) return undefined;
  const used = currentlyPaying(context, booking, event);
  if (used) return used;
  const credit = defaultCreditFor(context, event, booking) ?? choicesFor(context, event, booking)[0];
  const holding = credit && holdingOf(context, credit);
  if (holding) settle(context, event, booking, { ...FREE, ...paidWith(holding) });
  return holding;
}

/**
 * Returns the packages and memberships that pay for these spots, by booking id, if the trainer reconciles them now and
 * changes nothing. The order matters, as each spot uses up a credit.
 */
export function expectedHoldings(context: Context, spots: readonly OpenSpot[]): ReadonlyMap<string, Holding> {
  return context.service.store.preview(() => {
    const holdings = new Map<string, Holding>();
    for (const spot of spots) {
      const holding = payByDefault(context, spot);
      if (holding) holdings.set(spot.booking.id, holding);
    }
    return holdings;
  });
}

/**
 * The same for all spots of a client's family, which shares its credits, if each is reconciled on its day. Packages that
 * renew by then pay too.
 */
export function expectedFamilyHoldings(
  context: Context,
  clientId: string,
  all: readonly Stored<Event>[] = events(context).all(),
): ReadonlyMap<string, Holding> {
  const isFamily = onAccountOf(context, clientId);
  const spots = all
    .filter(({ cancelled, bookings }) => !cancelled && bookings.some(isFamily))
    .toSorted(byDate)
    .flatMap((event) => event.bookings.map((booking) => ({ event, booking })))
    .filter(({ booking }) => !booking.is_reconciled && isFamily(booking));
  return context.service.store.preview(() => {
    const holdings = new Map<string, Holding>();
    let then = context;
    for (const spot of spots) {
      const { date } = spot.event;
      if (date > timeOf(then.now)) {
        renewPackages(then, isFamily, date.slice(0, 10));
        then = context.at(dateOf(date));
      }
      const holding = payByDefault(then, spot);
      if (holding) holdings.set(spot.booking.id, holding);
    }
    return holdings;
  });
}

/** Renews a family's packages day by day, from tomorrow until this day, as the service will. */
function renewPackages(context: Context, isFamily: (holding: Holding) => boolean, until: string): void {
  const renewedBy = (day: string) =>
    clientPackages(context).where(
      (holding) => holding.renew === 1 && isRunning(holding) && endsBy(holding, day) && isFamily(holding),
    );
  if (!renewedBy(until).length) return;
  for (let day = addDays(dayOf(context.now), 1); day <= until; day = addDays(day, 1))
    for (const holding of renewedBy(day)) finishPackage(context.at(dateOf(day)), holding);
}

/** Returns a function that tests whether a package or membership will pay for a client's spot. */
export function creditTest(context: Context): (booking: Booking) => boolean {
  const holdingsByClient = new Map<string, ReadonlyMap<string, Holding>>();
  return ({ id, client_id }) => {
    const holdings = holdingsByClient.get(client_id) ?? expectedFamilyHoldings(context, client_id);
    holdingsByClient.set(client_id, holdings);
    return holdings.has(id);
  };
}
