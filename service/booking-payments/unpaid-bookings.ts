import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, openPriceOf } from '../events/event-record.ts';
import { useOf } from '../packages/pay-with-credits.ts';
import { findPeriod } from '../packages/period-requests.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import type { Holding } from '../packages/records.ts';
import { expectedFamilyHoldings } from './default-credits.ts';
import type { OpenSpot } from './default-credits.ts';

const holdingIn = (request: Fields, context: Context): Holding | undefined =>
  clientPackages(context).find(request['package_client_id'] ?? request['id']) ??
  clientMemberships(context).find(request['membership_client_id']) ??
  findPeriod(context, clientMemberships, request['membership_period_id'])?.holding;

/** The family's spots that credits will pay for. Most haven't used one yet, such as those of a weekly class. */
function coveredSpots(context: Context, { client_id }: Holding): readonly OpenSpot[] {
  const holdings = expectedFamilyHoldings(context, client_id);
  return events(context)
    .all()
    .toSorted(byDate)
    .flatMap((event) =>
      event.bookings.filter(({ id }) => holdings.has(id)).map((booking) => ({ event, booking })),
    );
}

/** The spots that have to be paid with money if a package or membership changes like this, earliest first. */
export function spotsUnpaidAfter(
  context: Context,
  holding: Holding,
  change: () => unknown,
): readonly OpenSpot[] {
  const before = coveredSpots(context, holding);
  const after = context.service.store.preview(() => {
    change();
    return coveredSpots(context, holding);
  });
  const paid = new Set(after.map(({ booking }) => booking.id));
  return before.filter(({ event, booking }) => openPriceOf(event, booking) && !paid.has(booking.id));
}

/** Names a spot as the client's credits do: "Yoga, Mia Lima, Thu 5 Mar 2026, 10:00 AM" */
export function bookingText(context: Context, { client_id }: Holding, { event, booking }: OpenSpot): string {
  const member = booking.client_id === client_id ? undefined : booking.client_id;
  return `${useOf(context, event, member).description || 'Session'}, ${whenOf(event)}`;
}

export const bookingsUnpaidAfter = (context: Context, holding: Holding, change: () => unknown): string[] =>
  spotsUnpaidAfter(context, holding, change).map((spot) => bookingText(context, holding, spot));

/** With `ask_booked`, returns these bookings, if there are any, instead of making the change. */
export const askAboutBookings =
  (change: Handler): Handler =>
  (request, context) => {
    const holding = flag(request['ask_booked']) ? holdingIn(request, context) : undefined;
    const booked = holding ? bookingsUnpaidAfter(context, holding, () => change(request, context)) : [];
    return booked.length ? { error: 'Some of it is booked.', booked } : change(request, context);
  };
