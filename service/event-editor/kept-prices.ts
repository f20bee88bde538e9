/*
 * Deals with the clients whose price differs from an event's default price after that default has
 * changed. One function stores the earlier price in bookings that clients made online, the other
 * writes a note for staff with names and amounts. Both get the events as they were before the save
 * and compare them with the store, so they have to run after the new price is written. The note
 * reads the stored bookings, so it must come after the agreed prices are kept.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { creditTest } from '../booking-payments/default-credits.ts';
import { costFor, paidAs } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { listNames } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { defaultPriceOf, events, openPriceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { namesFor } from '../events/event-rights.ts';

/** The events that now have another price, each with the earlier one. */
const withNewPrice = (context: Context, before: readonly Stored<Event>[]) =>
  before.flatMap((old) => {
    const [event, earlier] = [events(context).find(old.id), defaultPriceOf(old)];
    return event && defaultPriceOf(event) !== earlier ? [{ event, earlier }] : [];
  });

/** Clients who booked online have only read the price before this change. */
export function keepAgreedPrices(context: Context, before: readonly Stored<Event>[]): void {
  for (const { event, earlier } of withNewPrice(context, before)) {
    // The spread comes second, so a booking that already has an agreed_price keeps it. If the
    // price goes from 50 to 60 and later to 70, a client who booked online at 50 stays at 50.
    const bookings = event.bookings.map((booking) =>
      booking.is_booked ? { agreed_price: earlier, ...booking } : booking,
    );
    events(context).change(event.id, { bookings });
  }
}

/** Names the clients who still pay another price for these events, as they have paid or agreed to it. */
export function keptPriceNote(context: Context, before: readonly Stored<Event>[]): string {
  const usesCredit = creditTest(context);
  const kept = withNewPrice(context, before).flatMap(({ event }) =>
    event.bookings.flatMap((booking) => {
      const client = context.clients.find(booking.client_id);
      const price = defaultPriceOf(event);
      const own = paidAs(context, booking) ? costFor(context, booking) : openPriceOf(event, booking);
      if (!client || booking.is_reconciled || own === price || usesCredit(booking)) return [];
      const name = markup`${namesFor(context, event)(client)} (${context.price(own)})`;
      return [{ name, isMore: own > price }];
    }),
  );
  const noteFor = (title: string, isMore: boolean) => {
    // The amount is part of the name, so a client with two different prices within a series is
    // listed with both.
    const names = new Set(kept.filter((one) => one.isMore === isMore).map(({ name }) => name));
    return names.size ? `${title}: ${listNames([...names])}.` : '';
  };
  return [noteFor('Paid more than the new price', true), noteFor('Still pay the earlier price', false)]
    .filter(Boolean)
    .join(' ');
}
