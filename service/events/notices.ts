import { markup } from '../../src/app/core/records/markup.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { fullName, trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { longText } from '../core/values.ts';
import { sendOrSay } from '../messaging/send.ts';
import type { Obstacle } from '../messaging/send.ts';
import { tellTrainers } from '../messaging/tell.ts';
import { eventLocations } from '../settings/lists.ts';
import { isTold } from '../settings/notifications.ts';
import { events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';
import { namesFor } from './event-rights.ts';
import { titleOf } from './settle.ts';

export const wordOf = ({ is_class }: Pick<Event, 'is_class'>) => (is_class ? 'class' : 'session');

/** The event itself may go on without them. */
export const BOOKING_CANCELLED = 'Your booking has been cancelled';

export const NO_LONGER_WAITING = 'You are no longer on the waiting list';

/** Where somebody is to come, to go with what they are told: "Studio 1."; "" when that isn't the same for all. */
export function locationText(context: Context, all: readonly Event[]): string {
  const places = new Set(all.map(({ location_id }) => eventLocations(context).find(location_id)?.name));
  const [place] = places;
  return place && places.size === 1 ? `${place}.` : '';
}

interface Notice {
  /** "Your class has been booked" */
  readonly says: string;
  readonly more?: string;
  readonly type?: 'email' | 'sms';
  /** What the service does by itself names the setting by which the business may have turned it off. */
  readonly notice?: string;
  /** It stands as new in the client's inbox: who doesn't read it comes in vain, or not at all. */
  readonly isPressing?: boolean;
  /** It comes at the time that was chosen for it. */
  readonly isTimed?: boolean;
  /** When the events are that a client comes to, as each gets one mail for all of theirs. */
  readonly days?: (own: readonly Event[]) => string;
}

/** Who could not be told, and why. */
type Missed = readonly (readonly [clientId: string, obstacle: Obstacle])[];

/** Tells clients about an event, or several. Each place then has the time of its last e-mail. */
export function notify(
  context: Context,
  about: Stored<Event> | readonly Stored<Event>[],
  clientIds: readonly string[],
  { says, more = '', type = 'email', notice, isPressing, isTimed, days }: Notice,
): Missed {
  const all = [about].flat();
  const [event] = all;
  if (!event || (notice && !isTold(context, notice))) return [];
  const mailed = new Set<string>();
  const missed: [string, Obstacle][] = [];
  const sending = { topic: 'booking', from: senderOf(context, event), isTimed, until: event.date } as const;
  for (const client_id of new Set(clientIds)) {
    const client = context.clients.find(client_id);
    if (!client) continue;
    const own = all.filter((one) => has(one, client_id));
    const when = days && own.length > 1 ? days(own) : whenOf(own[0] ?? event);
    const text = markup`${says}: ${titleOf(context, event)}, ${when}. ${more}`.trim();
    // Of a text being new means that somebody has written it.
    const is_read = isPressing && type === 'email' ? 0 : 1;
    const sent = sendOrSay(context, client, { type, subject: says, text, is_read }, sending);
    if (typeof sent === 'string') missed.push([client_id, sent]);
    else if (type === 'email') mailed.add(client_id);
  }
  for (const { id } of all) {
    // Who is told that it has been removed has no place any more.
    const { bookings = [] } = events(context).find(id) ?? {};
    if (!bookings.some(({ client_id }) => mailed.has(client_id))) continue;
    events(context).change(id, {
      bookings: bookings.map((booking) =>
        mailed.has(booking.client_id) ? { ...booking, mailed: timeOf(context.now) } : booking,
      ),
    });
  }
  return missed;
}

const has = (event: Event, clientId: string) =>
  isBooked(event, clientId) || event.waiting_list.includes(clientId);

/** So many names are read in a toast. */
const NAMED = 4;

/** For the trainer who wanted so many to be told; nothing when all of them were. */
export function unreachedClientsNote(context: Context, event: Event, wanted: number, missed: Missed): object {
  if (!missed.length) return {};
  const nameOf = namesFor(context, event);
  const reasons = Map.groupBy(missed, ([, obstacle]) => obstacle);
  const lines = [...reasons].map(([obstacle, clients]) => {
    const names = clients.map(([id]) => nameOf(context.clients.get(id)));
    return markup`${obstacle}: ${firstOf(names, NAMED).join(', ')}.`;
  });
  const who = missed.length < wanted ? 'Not everybody' : 'Nobody';
  return { not_told: [`${who} could be notified.`, ...lines].join(' ') };
}

/** The trainer of the event, or the owner where the business wants that. */
function senderOf(context: Context, { trainer_id }: Event): string {
  const isOwner = isTold(context, 'email_clients_use_owner_name_as_sender');
  const trainer = isOwner ? undefined : context.trainers.find(trainer_id);
  return trainerName(trainer ?? context.accounts.owner(context.business.id));
}

/** Tells trainers what the signed-in client has done with an event, or with several classes of a trainer: "has booked". */
export function tellOfBooking(
  context: Context,
  about: Event | readonly Event[],
  notice: string,
  what: string,
  comment?: unknown,
): void {
  const client = context.clients.get(context.clientId ?? '');
  const all = [about].flat();
  const [event] = all;
  if (!event) return;
  const days = all.map((one) => `${titleOf(context, one)}, ${whenOf(one)}`);
  const news = {
    subject: `${fullName(client)} ${what} ${all.length > 1 ? `${all.length} classes` : `a ${wordOf(event)}`}`,
    text: [...days, longText(comment)].filter(Boolean).join('\n'),
    clients: [client.id],
  };
  tellTrainers(context, notice, news, event.trainer_id);
}
