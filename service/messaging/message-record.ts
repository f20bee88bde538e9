import { SessionRequestStatus } from '../../src/app/messaging/messaging.constants.ts';
import { clientVisibilityTest } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';

/** Who writes to whom. */
export type Side = 'business' | 'client';

/** A session that a client asks for, or that the business suggests instead. */
export interface SessionRequest {
  readonly date: string;
  /** Seconds. */
  readonly duration: number;
  readonly trainer_id: string | null;
  /** One of `SessionRequestStatus`, or "" until somebody has answered. */
  readonly status: string;
  readonly answered_by?: string | null;
  /** What the client was told then. */
  readonly told?: string;
  /** The session that was booked for it. */
  readonly session_id?: string | undefined;
  /** What the client has chosen, and what it costs. */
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
  /** By the one to whom it was written. */
  readonly is_read: 0 | 1;
  readonly request?: SessionRequest;
  /** One side has removed it: the other one still has it. */
  readonly removed_by?: Side;
}

export const messages = (context: Context): Collection<Message> => context.collection('message');

export const sideOf = ({ isClient }: Context): Side => (isClient ? 'client' : 'business');

export const isNew = (context: Context, { from, is_read }: Message): boolean =>
  from !== sideOf(context) && !is_read;

/** What the asker has of the messages. */
export function ownTest(context: Context): (message: Message) => boolean {
  const side = sideOf(context);
  const sees = context.isClient ? (id: string) => id === context.clientId : clientVisibilityTest(context);
  return ({ client_id, removed_by }) => removed_by !== side && sees(client_id);
}

/** Sessions as far as requests need them: the calendar's own area comes later. */
interface Session {
  readonly date: string;
  readonly is_class: 0 | 1;
  readonly cancelled: 0 | 1;
  readonly bookings: readonly { readonly client_id: string }[];
}

/**
 * The session in the calendar that a request was for. Once it is linked it may have been moved, or cancelled, which the client
 * was told. Before that, only one at the requested time counts.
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

/** Whether the client has been told that a session takes place which isn't in the calendar yet. */
export const isToBook = (context: Context, message: Pick<Message, 'client_id' | 'request'>): boolean =>
  message.request?.status === SessionRequestStatus.APPROVED &&
  message.request.date > timeOf(context.now) &&
  !bookedSession(context, message);

interface Booking {
  /** The request from which it is booked. */
  readonly id: string | null;
  readonly clients: readonly string[];
  readonly date: string;
}

/** Two may have the form open of the session that a client has asked for. */
export function checkToBook(context: Context, { id, clients }: Booking): void {
  const message = messages(context).find(id);
  const request = message?.request;
  if (!request || !clients.includes(message.client_id)) return;
  if (bookedSession(context, message)) throw refuse('This session has already been booked.');
  if (request.status !== SessionRequestStatus.APPROVED) throw refuse('This request is no longer approved.');
}

/**
 * Links approved requests to the session that was booked for them: from the request `id`, or by hand for that time. A request that
 * isn't approved yet is linked when it is.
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
