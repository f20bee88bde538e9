import { markup } from '../../src/app/core/records/markup.ts';
import { isOverlapping, periodOf } from '../availability/busy-times.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { titleOf, wordOf, events, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { clientArea } from '../settings/client-area-record.ts';

const isAtSameTime = (one: Event, other: Event) => isOverlapping(periodOf(one), periodOf(other));

/** The client's bookings at the time of an event. */
export const clashesOf = (context: Context, clientId: string, event: Event): readonly Stored<Event>[] =>
  events(context).where(
    (other) => !other.cancelled && isBooked(other, clientId) && isAtSameTime(event, other),
  );

/** The client's bookings at the time of these events, unless the client wants to book anyway. */
export const clashesToConfirm = (
  request: Fields,
  context: Context,
  chosen: readonly Event[],
): readonly Event[] =>
  flag(request['force_book']) ? [] : chosen.flatMap((event) => clashesOf(context, context.self, event));

/** The names of these events, one to a line (markup). */
export const clashNames = (context: Context, clashes: readonly Event[]): string =>
  clashes.map((event) => markup`${titleOf(context, event)}, ${whenOf(event)}`).join('<br/>');

/** Lets the app ask whether the client wants to book these events all the same. */
export function clashQuestion(context: Context, chosen: readonly Event[], clashes: readonly Event[]) {
  const [event] = chosen;
  const what = event && chosen.length === 1 ? `this ${wordOf(event)}` : 'these classes';
  return {
    doubleevent: 1,
    doubleevent_message: `You are already booked at this time: <b>${clashNames(context, clashes)}.</b> Would you like to book ${what} too?`,
  };
}

/** Refuses a booking with this question, until the client has answered it. */
export function requireNoClash(request: Fields, context: Context, chosen: readonly Event[]): void {
  const clashes = clashesToConfirm(request, context, chosen);
  if (clashes.length)
    throw refuse('You are already booked at this time.', clashQuestion(context, chosen, clashes));
}

/** Refuses a class if the signed-in client has booked another one at that time. If it is a session, the app asks first. */
export function requireNoOtherClass(context: Context, event: Event): void {
  if (clientArea(context).book_multiple_classes) return;
  if (clashesOf(context, context.self, event).some(({ is_class }) => is_class))
    throw refuse('You are already booked into another class at this time.');
}

/** Refuses classes that are booked together but overlap. */
export function requireNoOverlap(context: Context, chosen: readonly Event[]): void {
  if (clientArea(context).book_multiple_classes) return;
  const isDouble = (event: Event, index: number) =>
    chosen.slice(index + 1).some((other) => isAtSameTime(event, other));
  if (chosen.some(isDouble)) throw refuse('Two of these classes take place at the same time.');
}
