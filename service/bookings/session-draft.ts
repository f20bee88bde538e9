/*
 * Builds the event for a session that a client asks for, without storing it. `sessionIn` makes the
 * one to book or request, and refuses choices that are missing or not allowed. `draftSession`
 * needs neither a time nor a trainer. Both take the template and price from the same helpers, and
 * neither reads a price from the request.
 */
import { costOfMinutes } from '../../src/app/core/records/money.ts';
import { restrictionIn } from '../catalogue/restriction.ts';
import { templateCost, sessionTemplates } from '../catalogue/templates.ts';
import type { SessionTemplate } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { isDay, timeIn } from '../core/dates.ts';
import { requireEntry } from '../core/list-entries.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { durationOf, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { newEvent } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { eventLocations } from '../settings/lists.ts';

/** The session template that a client has chosen, if any. Those that aren't offered online can have special prices. */
function templateFor(context: Context, id: unknown): Stored<SessionTemplate> | undefined {
  const chosen = idOf(id);
  const template = sessionTemplates(context).find(chosen);
  // Choosing no template is fine here, but an id must belong to one with online booking enabled. A
  // template that is gone and one that is turned off are refused alike.
  if (chosen && !template?.enable_booking)
    throw refuse('This session is no longer offered. Please choose another one.');
  return template;
}

/**
 * Returns the session that a client requests. Its price, and the duration of a template, come from the
 * business.
 */
export function sessionIn(request: Fields, context: Context): Event {
  const area = clientArea(context);
  const day = request['date'];
  const time = timeIn(request['time']);
  if (!isDay(day) || !time) throw refuse('Please choose a time slot');
  const template = templateFor(context, request['session_type_id']);
  if (area.allow_clients_book_only_my_session_templates && !template)
    throw refuse('Please choose a session.');
  const requestedDuration = durationOf(
    request['duration_hours'],
    request['duration_mins'] ?? request['duration'],
  );
  // A template's duration replaces whatever was sent. Durations are in seconds, so 5400 becomes 90
  // minutes for the price below.
  const duration = template?.duration ?? requestedDuration;
  if (!duration) throw refuse('Duration must be greater than 0');
  const trainer_id = idOf(request['trainer_id']);
  if (!trainer_id || context.trainers.get(trainer_id).is_deactivated) throw refuse('Please choose a trainer');
  // An empty `trainer_ids` means that any trainer can give the session.
  if (template?.trainer_ids.length && !template.trainer_ids.includes(trainer_id))
    throw refuse('Please choose another trainer.');
  // `||` replaces an empty location with the default, even if it came from a template. `??` keeps
  // a template's category even if that is empty.
  return newEvent({
    date: `${day} ${time}`,
    duration,
    trainer_id,
    location_id: locationFor(request, context, template) || area.default_location_id,
    category_id: template?.category_id ?? area.default_category_id,
    session_type_id: template?.id ?? '',
    cost: priceFor(context, template, duration / 60),
    ...restrictionIn({}, template),
  });
}

/** A template has its own location, even if the client's phone still shows an older one. */
function locationFor(request: Fields, context: Context, template: SessionTemplate | undefined): string {
  if (template) return template.location_id;
  // The client's choice counts only if the business allows it, and is then checked against its
  // locations. Otherwise the empty result makes `sessionIn` use the default.
  const isFree = clientArea(context).allow_clients_choose_location;
  return isFree ? requireEntry(eventLocations(context), 'location', request['location_id']) : '';
}

/**
 * The minutes matter only without a template, as a template brings its own price.
 */
function priceFor(context: Context, template: SessionTemplate | undefined, minutes: number): number {
  return template
    ? templateCost(context, template)
    : costOfMinutes(minutes, clientArea(context).hourly_session_rate);
}

/** For the payment options before a time is chosen. This event is never stored. */
export function draftSession(request: Fields, context: Context): Stored<Event> {
  const template = templateFor(context, request['service_id']);
  const day = request['session_date'];
  // The 60 minutes match the 3600 seconds below, which apply when there is no template.
  const cost = priceFor(context, template, 60);
  // At 23:59, a draft for today still lies ahead until the last minute of the day. Without a valid
  // day, `date` holds only the time after a space.
  return {
    ...newEvent({
      date: `${isDay(day) ? day : ''} 23:59:00`,
      duration: template?.duration ?? 3600,
      location_id: template?.location_id ?? '',
      session_type_id: template?.id ?? '',
      cost,
      ...restrictionIn({}, template),
    }),
    id: '',
  };
}
