import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { isVisible, clientVisibilityTest } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';

type Owned = Pick<Event, 'trainer_id'>;

/** The user needs the right `own` for their own events, and `all` for those of others. */
const may = (own: string, all: string) => (context: Context, event: Owned) =>
  !context.isClient && context.allowed(event.trainer_id === context.trainerId ? own : all);

export const mayEdit = may(Right.CALENDAR_OWN_EDIT_PERMISSION, Right.CALENDAR_ALL_EDIT_PERMISSION);
export const mayReconcile = may(
  Right.CALENDAR_OWN_RECONCILE_PERMISSION,
  Right.CALENDAR_ALL_RECONCILE_PERMISSION,
);

const OF_OTHERS = [
  Right.CALENDAR_ALL_PERMISSION,
  Right.CALENDAR_ALL_EDIT_PERMISSION,
  Right.CALENDAR_ALL_RECONCILE_PERMISSION,
];

/** Returns whether an event is in the signed-in trainer's calendar. */
export function calendarOf(context: Context): (event: Owned) => boolean {
  if (OF_OTHERS.some((right) => context.allowed(right))) return () => true;
  return ({ trainer_id }) => trainer_id === context.trainerId;
}

/** Staff who look after a client can also see that client's bookings. */
export function maySee(context: Context, event: Event): boolean {
  if (context.isClient) return false;
  if (calendarOf(context)(event)) return true;
  return (
    context.allowed(Right.CLIENTS_PERMISSION) &&
    event.bookings.some(({ client_id }) => {
      const client = context.clients.find(client_id);
      return client !== undefined && isVisible(context, client);
    })
  );
}

/** Returns the event if the trainer is allowed to do this with it, and refuses otherwise. */
export function eventFor(
  context: Context,
  id: unknown,
  allowed: (context: Context, event: Event) => boolean = maySee,
): Stored<Event> {
  const event = events(context).get(id);
  if (allowed(context, event)) return event;
  // The event may have been reassigned while the trainer had it open.
  const isOthers = !context.isClient && event.trainer_id !== context.trainerId;
  throw refuse(isOthers ? "This event isn't assigned to you." : NOT_ALLOWED);
}

/**
 * Returns whether the user can see a client's name and photo in an event. The event's trainer sees
 * everybody's, but contact details only of their own clients.
 */
export function knownIn(context: Context, { trainer_id }: Owned): (clientId: string) => boolean {
  const isLeader = context.staffId !== null && trainer_id === context.staffId;
  return isLeader ? () => true : clientVisibilityTest(context);
}

/** Stops trainers from assigning an event to themselves to learn the names of clients that they can't see. */
export function checkLeader(context: Context, led: readonly Event[], trainer_id: string | null): void {
  const sees = clientVisibilityTest(context);
  const isHidden = (id: string) => context.clients.find(id) !== undefined && !sees(id);
  const comeTo = ({ bookings, waiting_list, waiting_failed }: Event) => [
    ...bookings.map(({ client_id }) => client_id),
    ...waiting_list,
    ...waiting_failed,
  ];
  const isTaken = led.some((event) => event.trainer_id !== trainer_id && comeTo(event).some(isHidden));
  if (trainer_id && trainer_id === context.staffId && isTaken)
    throw refuse(
      "Other trainers' clients are booked in. Please ask one of those trainers to assign this event to you.",
    );
}

export function namesFor(
  context: Context,
  event: Owned,
): (client: Stored<Pick<Client, 'first' | 'last'>>) => string {
  const isKnown = knownIn(context, event);
  return (client) => (isKnown(client.id) ? fullName(client) : 'Another client');
}

/** Some staff aren't allowed to see what bookings cost. */
export const hidesPrices = (context: Context) =>
  context.isRestrictedBy(Right.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION);
