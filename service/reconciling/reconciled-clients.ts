/*
 * Describes how reconciled bookings of an event were paid, in short texts for display. The
 * attendance query turns the event's bookings into rows, while reconcileTitle puts the attendance
 * word before the payment text of a single booking. Both take that text from paidText, which looks
 * for a package or membership first and falls back to money, so the two outputs agree on a
 * booking.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { costOwed } from '../booking-payments/billed-bookings.ts';
import { paidAs } from '../booking-payments/settle.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import type { Fields } from '../core/values.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, namesFor } from '../events/event-rights.ts';
import { payerOf } from '../finances/former-clients.ts';
import { creditsGiven } from '../packages/credits.ts';
import { holdingOf } from '../packages/pay-with-credits.ts';
import { nameOf } from '../packages/records.ts';

/** The clients who were reconciled, and how. */
function attendance(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id']);
  const nameOf = namesFor(context, event);
  // An empty array drops the booking from the list: one that isn't reconciled, or whose payer
  // can't be found.
  const clients = event.bookings.flatMap((booking) => {
    const client = payerOf(context, booking.client_id);
    if (!client || !booking.is_reconciled) return [];
    return [
      {
        client_name: nameOf({ ...client, id: booking.client_id }),
        attendance: booking.attendance,
        reconcile_title: paidText(context, event, booking),
      },
    ];
  });
  return { clients };
}

/**
 * "charged $20.00", "paid $20.00" if the client paid when booking, "with 1 credit from Gold" or "with Unlimited"; "" if the
 * user can't see prices.
 */
function paidText(context: Context, event: Event, booking: Booking): string {
  const holding = holdingOf(context, booking);
  if (holding) {
    // A count of -1 stands for unlimited classes, so no single credit is named then.
    const isUnlimited = creditsGiven(holding, event.is_class === 1, event.date.slice(0, 10)) === -1;
    return markup`with ${isUnlimited ? '' : '1 credit from '}${nameOf(holding)}`;
  }
  // The booking still refers to a holding that holdingOf no longer finds. A package id wins if
  // both are set.
  const kind = booking.client_package_id ? 'package' : booking.client_membership_id && 'membership';
  if (kind) return `with 1 credit from a deleted ${kind}`;
  const verb = paidAs(context, booking) ? 'paid' : 'charged';
  // Prices are hidden here alone: texts about credits are returned above, whatever the user may
  // see.
  return hidesPrices(context) ? '' : `${verb} ${context.price(costOwed(context, booking))}`;
}

/** "Attended, charged $20.00" */
export function reconcileTitle(context: Context, event: Event, booking: Booking): string {
  const { attendance: came } = booking;
  const word = came.charAt(0).toUpperCase() + came.slice(1);
  // Dropping an empty payment text leaves "Attended" without a trailing comma.
  return [word, paidText(context, event, booking)].filter(Boolean).join(', ');
}

export const attendanceCodes: Area = {
  codes: {
    get_event_clients_attendance: { needs: [], get: attendance },
  },
};
