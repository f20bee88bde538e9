import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { upcomingBookings } from '../packages/credits.ts';
import { useOf } from '../packages/pay-with-credits.ts';
import { findPeriod } from '../packages/period-requests.ts';
import { clientMemberships } from '../packages/records.ts';
import type { ClientMembership, CreditUse } from '../packages/records.ts';
import { expectedFamilyPayers } from './default-payer.ts';

const membershipIn = ({ membership_client_id, membership_period_id }: Fields, context: Context) =>
  clientMemberships(context).find(membership_client_id) ??
  findPeriod(context, clientMemberships, membership_period_id)?.holding;

type Membership = Stored<ClientMembership>;

/** The bookings that a membership is expected to pay for. Most have no credit yet, such as those of a weekly class. */
function expectedUses(context: Context, { id, client_id }: Membership): readonly CreditUse[] {
  const payers = expectedFamilyPayers(context, client_id);
  const memberOf = (booking: Booking) => (booking.client_id === client_id ? undefined : booking.client_id);
  return events(context)
    .all()
    .flatMap((event) =>
      event.bookings
        .filter((booking) => payers.get(booking.id)?.id === id)
        .map((booking) => useOf(context, event, memberOf(booking))),
    );
}

/**
 * Names the upcoming bookings that a membership would no longer pay for after this change, earliest first: "Yoga, Thu 5
 * Mar 2026, 10:00 AM"
 */
export function bookingsUnpaidAfter(
  context: Context,
  membership: Membership,
  change: () => unknown,
): string[] {
  const before = expectedUses(context, membership);
  const after = context.service.store.preview(() => {
    change();
    return expectedUses(context, membership);
  });
  const isPaid = ({ event_id, client_id }: CreditUse) =>
    after.some((use) => use.event_id === event_id && use.client_id === client_id);
  return upcomingBookings({ uses: before.filter((use) => !isPaid(use)) }, timeOf(context.now));
}

/** With `ask_booked`, returns these bookings, if there are any, instead of changing the membership. */
export const askAboutBookings =
  (change: Handler): Handler =>
  (request, context) => {
    const membership = flag(request['ask_booked']) ? membershipIn(request, context) : undefined;
    const booked = membership ? bookingsUnpaidAfter(context, membership, () => change(request, context)) : [];
    return booked.length ? { error: 'Some of it is booked.', booked } : change(request, context);
  };
