/*
 * Lists a client's bookings a page at a time, and replaces the clients of an event. A change is
 * first tested for clashes, which go back to the app instead of a success, and is then made before
 * the amounts due and the waiting clients are dealt with.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requireNotCancelled, setClients } from '../bookings/change-bookings.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { eventsById, pastEvents, upcomingEvents } from '../calendar/event-lists.ts';
import { clientFor } from '../core/access.ts';
import type { Area, Handler } from '../core/area.ts';
import { idsOf, pageOf } from '../core/values.ts';
import { newClashes } from '../event-editor/clashes.ts';
import { dueAfter, dueText } from '../event-editor/due-again.ts';
import { changeBy } from '../event-editor/event-change.ts';
import { byDate, isBooked } from '../events/event-record.ts';
import { eventFor, mayEdit } from '../events/event-rights.ts';

/** Upcoming bookings start with the next one, past bookings with the latest. */
const bookingsOf =
  (isUpcoming: boolean): Handler =>
  (request, context) => {
    const { id } = clientFor(context, request['client_id']);
    const find = isUpcoming ? upcomingEvents : pastEvents;
    const theirs = find(request, context)
      .filter((event) => isBooked(event, id))
      .sort(byDate);
    // Reversing in place is fine, as `filter` has made a new array. Paging comes last, so page 1
    // holds the bookings nearest to now.
    return eventsById(context, pageOf(isUpcoming ? theirs : theirs.reverse(), request));
  };

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const clientBookings: Area = {
  codes: {
    // The required right depends on whose event it is, which `mayEdit` checks.
    clients_event: {
      needs: [],
      set: (request, context) => {
        const event = eventFor(context, request['event_id'], mayEdit);
        const chosen = idsOf(request['client_ids']);
        // Adding somebody needs an event that isn't cancelled. Taking clients out passes this
        // check even if it is.
        if (chosen.some((id) => !isBooked(event, id))) requireNotCancelled(event);
        // A function, so that the clash check can be handed the change before it is made for good
        // below.
        const change = () => changeBy(context, [event], () => setClients(context, event, chosen));
        const clashes = newClashes(request, context, change);
        if (clashes) return { clashes };
        const due = dueAfter(context, change());
        // Follows the change, which may have freed places. With nothing due, `due.length` is 0 and
        // the reply has no `now_to_pay`.
        moveUp(context);
        return { success: true, ...(due.length && { now_to_pay: dueText(context, due) }) };
      },
    },
    client_events_upcoming: { needs, get: bookingsOf(true) },
    client_events_past: { needs, get: bookingsOf(false) },
  },
};
