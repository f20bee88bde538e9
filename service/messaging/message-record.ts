import { SessionRequestStatus } from '../../src/app/messaging/messaging.constants.ts';
import { clientVisibilityTest } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';

export type Side = 'business' | 'client';

/** A session that a client requests, or that the business suggests instead. */
export interface SessionRequest {
  readonly date: string;
  /** Seconds. */
  readonly duration: number;
  readonly trainer_id: string | null;
  /** One of `SessionRequestStatus`, or "" until answered. */
  readonly status: string;
  readonly answered_by?: string | null;
  /** The sentence about the decision in the reply to the client. */
  readonly told?: string;
  /** The calendar event booked for this request. */
  readonly session_id?: string | undefined;
  /** The client's choices, and their price. */
  readonly service?: string;
  readonly session_type_id?: string;
  readonly location_id?: string;
  readonly category_id?: string;
  readonly cost?: number;
}

export interface Message {
  readonly client_id: string;
  readonly from: Side;
  readonly type: 'message' | 'email' | 'sms';
  readonly subject: string;
  /** Markup. */
  readonly text: string;
  readonly date: string;
  /** Read by the recipient. */
  readonly is_read: 0 | 1;
  readonly request?: SessionRequest;
  /** The side that has removed the message. The other side still has it. */
  readonly removed_by?: Side;
}

export const messages = (context: Context): Collection<Message> => context.collection('message');

export const sideOf = ({ isClient }: Context): Side => (isClient ? 'client' : 'business');

export const isNew = (context: Context, { from, is_read }: Message): boolean =>
  from !== sideOf(context) && !is_read;

/** Returns a test for the messages that the signed-in user can see. */
export function ownTest(context: Context): (message: Message) => boolean {
  const side = sideOf(context);
  const canSee = context.isClient ? (id: string) => id === context.clientId : clientVisibilityTest(context);
  return ({ client_id, removed_by }) => removed_by !== side && canSee(client_id);
}

/** The fields needed here. Importing the record from `events` would be circular. */
interface Session {
  readonly date: string;
  readonly is_class: 0 | 1;
  readonly cancelled: 0 | 1;
  readonly bookings: readonly { readonly client_id: string }[];
}

/**
 * Returns the session that was booked for a request. A linked session counts even if it was moved or cancelled, as
 * the client was notified of that. Without a link, only a session at the requested time counts.
 */
export function bookedSession(
  context: Context,
  { client_id, request }: Pick<Message, 'client_id' | 'request'>,
): Stored<Session> | undefined {
  const sessions = context.collection<Session>('event');
  const isTheirs = ({ is_class, bookings }: Session) =>
    !is_class && bookings.some((booking) => booking.client_id === client_id);
  const linked = sessions.find(request?.session_id);
  if (linked && isTheirs(linked)) return linked;
  return sessions.where(
    (session) => session.date === request?.date && !session.cancelled && isTheirs(session),
  )[0];
}

/** Whether a request for an upcoming session was approved, but the session isn't in the calendar yet. */
export const isToBook = (context: Context, message: Pick<Message, 'client_id' | 'request'>): boolean =>
  message.request?.status === SessionRequestStatus.APPROVED &&
  message.request.date > timeOf(context.now) &&
  !bookedSession(context, message);

interface Booking {
  /** The message with the request, if the session is booked from there. */
  readonly id: string | null;
  readonly clients: readonly string[];
  readonly date: string;
}

/** Prevents booking the same request twice, as two trainers may have its form open. */
export function checkToBook(context: Context, { id, clients }: Booking): void {
  const message = messages(context).find(id);
  const request = message?.request;
  if (!request || !clients.includes(message.client_id)) return;
  if (bookedSession(context, message)) throw refuse('This session has already been booked.');
  if (request.status !== SessionRequestStatus.APPROVED) throw refuse('This request is no longer approved.');
}

/**
 * Links a session to the approved requests that it was booked for: request `id`, and any for the same client and time.
 * Other requests are linked when they are approved.
 */
export function linkRequests(context: Context, session_id: string, { id, clients, date }: Booking): void {
  for (const { id: own, client_id, request } of messages(context).all()) {
    if (request?.status !== SessionRequestStatus.APPROVED || !clients.includes(client_id)) continue;
    if (own === id || request.date === date)
      messages(context).change(own, { request: { ...request, session_id } });
  }
}

export function messageFor(context: Context, id: unknown): Stored<Message> {
  const message = recordFor(context, messages, id);
  if (message.removed_by === sideOf(context))
    throw refuse('This message no longer exists.', { gone: message.id });
  if (!ownTest(context)(message)) throw refuse(NOT_ALLOWED);
  return message;
}
