import { busyTimesIn, periodOf } from '../availability/busy-times.ts';
import { refund } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { events, isFinished, newBooking, newEvent, spotsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { mayEdit } from '../events/event-rights.ts';
import { eventSeries } from '../events/event-series.ts';
import type { Series } from '../events/event-series.ts';
import { beginSeries, advanceSeries, daysUntilNow, endBefore } from '../series/series-days.ts';

/** The event's date in the schedule, even if it was moved alone. */
export const seriesDateOf = ({ series_date, date }: Event) => series_date || date;

/**
 * Creates the events of a series, up to a year ahead, and returns the first one. If the start isn't on one of
 * the chosen days, the series begins on the next one.
 */
export function startSeries(context: Context, series: Omit<Series, 'made_until'>): Stored<Event> {
  const begun = beginSeries(series, series.start, context);
  if (begun.repeat_end && begun.repeat_end < begun.start)
    throw refuse(
      'None of the days you chose is before the end date. Please choose other days or a later end date.',
    );
  const stored = eventSeries(context).add(begun);
  const [firstDay = stored.start, ...days] = daysUntilNow(stored);
  const first = addEvent(context, stored, firstDay);
  for (const day of days) addEvent(context, stored, day);
  return first;
}

const addEvent = (
  context: Context,
  { id: series, time, plan, clients, cancelled_from }: Stored<Series>,
  day: string,
  isAway = false,
  replaced?: Event,
): Stored<Event> => {
  const bookings = clients
    .filter((client) => context.clients.find(client))
    .map((client) => newBooking(context, client, replaced?.bookings));
  const cancelled = isAway || (cancelled_from && cancelled_from <= day) ? 1 : 0;
  const class_max_number = bookings.length > spotsIn(plan) ? bookings.length : plan.class_max_number;
  return events(context).add(
    newEvent({ ...plan, class_max_number, date: `${day} ${time}`, series, bookings, cancelled }),
  );
};

/** The days on which a series already has these events, or had them before they were moved alone. */
const takenDays = (own: readonly Event[]): ReadonlySet<string> =>
  new Set(own.flatMap((event) => [event.date, seriesDateOf(event)].map((date) => date.slice(0, 10))));

/**
 * Adds events on these days, unless the series already has one there, e.g. one that was moved. Each takes the place of one
 * in `replaced` on the invoices of the regular clients.
 */
export function addEvents(
  context: Context,
  series: Stored<Series>,
  days: readonly string[],
  { away, replaced = [] }: { readonly away?: ReadonlySet<string>; readonly replaced?: readonly Event[] },
): void {
  const taken = takenDays(events(context).where((event) => event.series === series.id));
  for (const [index, day] of days.filter((one) => !taken.has(one)).entries())
    addEvent(context, series, day, away?.has(day), replaced[index]);
}

/**
 * Returns the days on which the trainer of a series is unavailable. If events of the series already take place in the
 * same repeating time slot, such as on Sundays, the trainer has agreed to that.
 */
function daysAway(
  context: Context,
  { id, time, plan }: Stored<Series>,
  days: readonly string[],
): ReadonlySet<string> {
  const slotsIn = (planned: readonly Pick<Event, 'date' | 'duration' | 'trainer_id'>[]) =>
    busyTimesIn(
      context,
      planned.map((event) => ({ ...periodOf(event), trainer_id: event.trainer_id })),
    ).flatMap(({ period, busy }) =>
      busy.flatMap(({ unavailable }) =>
        unavailable ? [{ day: period.from.slice(0, 10), series: unavailable.series }] : [],
      ),
    );
  const away = slotsIn(days.map((day) => ({ ...plan, date: `${day} ${time}` })));
  if (!away.length) return new Set();
  const own = events(context).where((event) => event.series === id && !event.cancelled);
  const agreed = new Set(slotsIn(own).map(({ series }) => series));
  agreed.delete(null);
  return new Set(away.filter(({ series }) => !agreed.has(series)).map(({ day }) => day));
}

/**
 * Adds the events that are now within a year. If the trainer won't be there, they are crossed out in the calendar, from
 * where they can be reinstated.
 */
function continueSeries(context: Context, series: Stored<Series>): void {
  const days = advanceSeries(context, eventSeries(context), series);
  if (days.length) addEvents(context, series, days, { away: daysAway(context, series, days) });
}

export const extendSeries = (context: Context): void => {
  for (const series of eventSeries(context).all()) continueSeries(context, series);
};

/**
 * The later events of a series that aren't finished. A finished event is left out even if a client who joined since
 * still has to be reconciled.
 */
export const unfinishedAfter = (context: Context, { series, date }: Event): Stored<Event>[] =>
  series
    ? events(context).where((event) => event.series === series && event.date > date && !isFinished(event))
    : [];

/**
 * The upcoming events of a series that the user can edit. After a past event, others may have taken place since, and their
 * clients still have to be charged.
 */
export function laterOf(context: Context, event: Event): Stored<Event>[] {
  const now = timeOf(context.now);
  return unfinishedAfter(context, event).filter((later) => later.date > now && mayEdit(context, later));
}

/** The later events that a colleague leads. They stay as they are. */
export const laterOfOthers = (context: Context, event: Event): Stored<Event>[] =>
  unfinishedAfter(context, event).filter((later) => !mayEdit(context, later));

/** The event, and the upcoming ones of its series if the request is for all. */
export const withLater = (context: Context, event: Stored<Event>, isForAll: boolean) =>
  isForAll ? [event, ...laterOf(context, event)] : [event];

/** Removes events and refunds their clients. */
export function removeEvents(context: Context, gone: readonly Stored<Event>[]): void {
  for (const event of gone) {
    for (const booking of event.bookings) if (!booking.is_reconciled) refund(context, event, booking);
    events(context).remove(event.id);
  }
}

/** Changes the series of an event, unless the user can't edit it and only stands in for a colleague. */
function updateSeries(context: Context, event: Event, change: (series: Series) => Partial<Series>): void {
  const series = eventSeries(context).find(event.series);
  if (series && mayEdit(context, series.plan)) eventSeries(context).change(series.id, change(series));
}

/**
 * The event and the upcoming ones without reconciled clients. The others can't be removed, as reconciling couldn't be undone
 * without them.
 */
export function openFrom(context: Context, event: Stored<Event>): readonly Stored<Event>[] {
  const isOpen = ({ id, bookings }: Stored<Event>) =>
    id === event.id || bookings.every(({ is_reconciled }) => !is_reconciled);
  return withLater(context, event, true).filter(isOpen);
}

/** Ends the series the day before this event. */
export function endSeries(context: Context, event: Event): void {
  updateSeries(context, event, (series) => endBefore(series, event.date));
}

/** Events that are added to the series from now on are cancelled, like this one. */
export function cancelNewEvents(context: Context, event: Event): void {
  updateSeries(context, event, () => ({ cancelled_from: event.date.slice(0, 10) }));
}

/** Events that are added to the series from now on take place again. */
export function reinstateNewEvents(context: Context, event: Event): void {
  updateSeries(context, event, () => ({ cancelled_from: null }));
}
