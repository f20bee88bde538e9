import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { events, isBooked, isFinished } from './event-record.ts';
import { eventSeries } from './event-series.ts';

/** Series of a removed trainer continue without a trainer. */
export function forgetTrainer(context: Context, trainerId: string): void {
  for (const { id, plan } of eventSeries(context).where((series) => series.plan.trainer_id === trainerId))
    eventSeries(context).change(id, { plan: { ...plan, trainer_id: null } });
}

/**
 * Removes a deleted client from series and future events. Past events keep the client. Sessions without any
 * other client are removed, so that the trainer's time is free again.
 */
export function forgetClient(context: Context, clientId: string): void {
  const isOther = (id: string) => id !== clientId;
  const today = dayOf(context.now);
  for (const { id, clients, plan, repeat_end } of eventSeries(context).where((one) =>
    one.clients.includes(clientId),
  )) {
    const others = clients.filter(isOther);
    const isOver = !plan.is_class && !others.length && (!repeat_end || repeat_end > today);
    eventSeries(context).change(id, { clients: others, ...(isOver && { repeat_end: today }) });
  }
  const now = timeOf(context.now);
  for (const event of events(context).where(({ date }) => date > now)) {
    const { bookings, waiting_list, waiting_failed } = event;
    const isTheirs = isBooked(event, clientId);
    if (!isTheirs && ![...waiting_list, ...waiting_failed].includes(clientId)) continue;
    const isOff = isTheirs && !event.is_class && bookings.length === 1;
    if (isOff && !isFinished(event)) {
      events(context).remove(event.id);
      continue;
    }
    events(context).change(event.id, {
      bookings: bookings.filter(({ client_id }) => isOther(client_id)),
      waiting_list: waiting_list.filter(isOther),
      waiting_failed: waiting_failed.filter(isOther),
    });
  }
}
