import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { upcomingBookings } from '../packages/credits.ts';
import { useOf } from '../packages/pay-with-credits.ts';
import { findPeriod } from '../packages/period-requests.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import type { CreditUse, Holding } from '../packages/records.ts';
import { expectedFamilyPayers } from './default-payer.ts';

const holdingIn = (request: Fields, context: Context): Holding | undefined =>
  clientPackages(context).find(request['package_client_id'] ?? request['id']) ??
  clientMemberships(context).find(request['membership_client_id']) ??
  findPeriod(context, clientMemberships, request['membership_period_id'])?.holding;

/** The family's bookings that credits will pay for. Most haven't used one yet, such as those of a weekly class. */
function expectedUses(context: Context, { client_id }: Holding): readonly CreditUse[] {
  const payers = expectedFamilyPayers(context, client_id);
  const memberOf = (booking: Booking) => (booking.client_id === client_id ? undefined : booking.client_id);
  return events(context)
    .all()
    .flatMap((event) =>
      event.bookings
        .filter(({ id }) => payers.has(id))
        .map((booking) => useOf(context, event, memberOf(booking))),
    );
}

/**
 * Names the upcoming bookings that no credit would pay for any more if a package or membership changes like this, earliest
 * first: "Yoga, Thu 5 Mar 2026, 10:00 AM"
 */
export function bookingsUnpaidAfter(context: Context, holding: Holding, change: () => unknown): string[] {
  const before = expectedUses(context, holding);
  const after = context.service.store.preview(() => {
    change();
    return expectedUses(context, holding);
  });
  const isPaid = ({ event_id, client_id }: CreditUse) =>
    after.some((use) => use.event_id === event_id && use.client_id === client_id);
  return upcomingBookings({ uses: before.filter((use) => !isPaid(use)) }, timeOf(context.now));
}

/** With `ask_booked`, returns these bookings, if there are any, instead of making the change. */
export const askAboutBookings =
  (change: Handler): Handler =>
  (request, context) => {
    const holding = flag(request['ask_booked']) ? holdingIn(request, context) : undefined;
    const booked = holding ? bookingsUnpaidAfter(context, holding, () => change(request, context)) : [];
    return booked.length ? { error: 'Some of it is booked.', booked } : change(request, context);
  };
