/*
 * Wraps a handler that changes a membership so that it can first ask about bookings that would
 * lose their payer. It compares who is expected to pay before the change and in a preview of it,
 * and either answers with the affected bookings or carries out the change.
 */
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { upcomingBookings } from '../packages/credits.ts';
import { useOf } from '../packages/pay-with-credits.ts';
import { findPeriod } from '../packages/period-requests.ts';
import { clientMemberships } from '../packages/records.ts';
import { expectedFamilyPayers } from './default-payer.ts';
import { events } from './event-record.ts';

/**
 * The client's membership is looked up first; a period's holding only serves if that finds none.
 */
const membershipIn = ({ membership_client_id, membership_period_id }: Fields, context: Context) =>
  clientMemberships(context).find(membership_client_id) ??
  findPeriod(context, clientMemberships, membership_period_id)?.holding;

/**
 * With `ask_booked`, returns the upcoming bookings that the membership would no longer pay for, if there are any, instead
 * of changing it. Most have no credit yet, such as those of a weekly class.
 */
export const askAboutBookings =
  (change: Handler): Handler =>
  (request, context) => {
    const membership = flag(request['ask_booked']) ? membershipIn(request, context) : undefined;
    if (!membership) return change(request, context);
    const { id, client_id } = membership;
    const before = expectedFamilyPayers(context, client_id);
    // The change runs here only to see its effect, and again below if nothing is booked.
    const after = context.service.store.preview(() => {
      change(request, context);
      return expectedFamilyPayers(context, client_id);
    });
    const uses = events(context)
      .all()
      .flatMap((event) =>
        event.bookings
          .filter((booking) => before.get(booking.id)?.id === id && after.get(booking.id)?.id !== id)
          .map((booking) =>
            useOf(context, event, booking.client_id === client_id ? undefined : booking.client_id),
          ),
      );
    // Bookings in the past don't hold the change up.
    const booked = upcomingBookings({ uses }, timeOf(context.now));
    return booked.length ? { error: 'Some of it is booked.', booked } : change(request, context);
  };
