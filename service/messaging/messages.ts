import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { escapeText } from '../../src/app/core/records/markup.ts';
import { searchTest } from '../../src/app/core/records/texts.ts';
import { MessagingConstants } from '../../src/app/messaging/messaging.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { momentIn, secondsOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { idOf, PAGE_SIZE, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';
import {
  isNew,
  isSessionBooked,
  isToBook,
  messageFor,
  messages,
  ownTest,
  requestedCost,
  sideOf,
} from './message-record.ts';
import type { Message, SessionRequest } from './message-record.ts';
import { sendSms, writeToBusiness, writeToClients } from './write.ts';

const needs = TrainerConstants.MESSAGING_PERMISSION;

/** The number of characters that lists get of a message. */
const PREVIEW = 1000;

/** Returns the client's name for the business, and the business's name for the client. */
function otherSide(context: Context, client_id: string): object {
  if (context.isClient) {
    const [client_first = '', ...rest] = context.business.business_name.split(' ');
    return { client_first, client_last: rest.join(' '), client_color: '' };
  }
  const { first = '', last = '', color = '' } = context.clients.find(client_id) ?? {};
  return { client_first: first, client_last: last, client_color: color };
}

/** Unlike `wordsOf`, this returns markup, and is fast enough for many messages with large pictures. */
const withoutTags = (body: string) => body.replace(/<[^<>]*>/g, ' ').trim();

/** Previews begin with the subject only if a client wrote it. Most messages from the business have the same one. */
function previewOf({ from, subject, text: body, request }: Message): string {
  const isNamed = subject && (!body || (from === 'client' && !request));
  return [isNamed && escapeText(subject), withoutTags(body).slice(0, PREVIEW)].filter(Boolean).join('. ');
}

function rowOf(context: Context, message: Stored<Message>): object {
  const { id, type, client_id, date, request } = message;
  return {
    message_id: id,
    message_type: type,
    is_message: type === 'message' ? 1 : 0,
    is_read: isNew(context, message) ? 0 : 1,
    timestamp: secondsOf(momentIn(context.business.timezone, date)),
    client_id,
    ...otherSide(context, client_id),
    body_message: previewOf(message),
    ...(request && {
      request_id: id,
      request_status: request.status,
      request_is_to_book: !context.isClient && isToBook(context, message) ? 1 : 0,
    }),
  };
}

/**
 * Latest first. Messages are never backdated, so their ids are in order of time. Sent reminders are only listed for a
 * single client, as there are too many of them.
 */
function list(request: Fields, context: Context): object[] {
  const isSent = request['type'] === MessagingConstants.SENT_TYPE;
  const clientId = idOf(request['client_id']);
  const cursors = [request['last_message_id'], request['last_sms_id']];
  const before = Math.min(...cursors.map((id) => Number(idOf(id)) || Infinity));
  const isOwn = ownTest(context);
  const query = text(request['query']);
  const matchesQuery = searchTest(query);
  const searchedText = ({ client_id, subject, text: body }: Message) => {
    const client = context.clients.find(client_id);
    return [client ? fullName(client) : '', subject, withoutTags(body)].join(' ');
  };
  const found: object[] = [];
  for (const message of messages(context).all().reverse()) {
    if (found.length === PAGE_SIZE) break;
    const isMatch =
      Number(message.id) < before &&
      (message.from === sideOf(context)) === isSent &&
      (clientId ? message.client_id === clientId : !isSent || !message.isReminder) &&
      isOwn(message) &&
      (!query || matchesQuery(searchedText(message)));
    if (isMatch) found.push(rowOf(context, message));
  }
  return found;
}

function details(fields: Fields, context: Context): object {
  const message = messageFor(context, fields['id']);
  if (isNew(context, message)) messages(context).change(message.id, { is_read: 1 });
  const { id, client_id, subject, request, from, type } = message;
  const trainer = context.trainers.find(request?.trainer_id);
  return {
    subject,
    client_id,
    ...otherSide(context, client_id),
    body_message: message.text,
    allow_reply: from !== sideOf(context) && type !== 'sms' ? 1 : 0,
    ...(request && {
      request_id: id,
      request_status: request.status,
      request_date: request.date,
      request_duration: request.duration / 60,
      // Another trainer can take over if this one has left.
      request_trainer_id: trainer?.is_deactivated ? '' : (trainer?.id ?? ''),
      request_trainer_first: trainer?.first_name ?? '',
      request_trainer_last: trainer?.last_name ?? '',
      request_is_booked: isSessionBooked(message) ? 1 : 0,
      ...chosenIn(context, { ...request, cost: requestedCost(context, message) }),
    }),
  };
}

/**
 * The client's choices. The business also gets their ids to prefill the form of the session, but not those of a location
 * or category that has been removed since.
 */
function chosenIn(context: Context, { service = '', cost, ...ids }: SessionRequest): object {
  const location = eventLocations(context).find(ids.location_id);
  const shown = { request_service: service, request_location: location?.name ?? '' };
  if (context.isClient) return shown;
  const category = eventCategories(context).find(ids.category_id);
  return {
    ...shown,
    request_category: category?.name ?? '',
    request_session_type_id: ids.session_type_id ?? '',
    request_location_id: location?.is_removed ? '' : (location?.id ?? ''),
    request_category_id: category?.is_removed ? '' : (category?.id ?? ''),
    request_cost: context.isRestrictedBy(TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION)
      ? undefined
      : cost,
  };
}

/** Deletes the message once both sides have removed it. */
function remove(request: Fields, context: Context): void {
  const { id, removed_by } = messageFor(context, request['delete_id']);
  if (removed_by) messages(context).remove(id);
  else messages(context).change(id, { removed_by: sideOf(context) });
}

function countNew(context: Context): number {
  if (!context.isClient && !context.allowed(needs)) return 0;
  const isOwn = ownTest(context);
  return messages(context).where((message) => isNew(context, message) && isOwn(message)).length;
}

export const messaging: Area = {
  codes: {
    unread_messages: {
      who: 'both',
      needs: [],
      get: (_request, context) => countNew(context),
    },
    messages_list: { who: 'both', needs, get: list },
    get_one_message: { who: 'both', needs, get: details },
    send_email: {
      who: 'both',
      writers: 'both',
      needs,
      set: (request, context) =>
        context.isClient ? writeToBusiness(request, context) : writeToClients(request, context),
    },
    send_sms: { needs, set: sendSms },
    pts_message: { needs, delete: remove },
    clients_message: { who: 'client', delete: remove },
  },
};
