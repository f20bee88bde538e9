import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { events } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { charges } from '../finances/ledger.ts';
import { moveCredit } from '../packages/pay-with-credits.ts';

/** Moves an event, with the dates of its charges and credits. If it is still to come then, its check-ins are cleared. */
export function moveTo(context: Context, event: Stored<Event>, date: string): Stored<Event> {
  if (date === event.date) return event;
  const isAhead = date > timeOf(context.now);
  const bookings = event.bookings.map((booking) => (isAhead ? { ...booking, checkin: '' } : booking));
  const moved = events(context).change(event.id, { date, bookings });
  for (const booking of moved.bookings) {
    moveCredit(context, booking, moved);
    if (charges(context).find(booking.charge_id)) charges(context).change(booking.charge_id ?? '', { date });
  }
  return moved;
}
