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
  /** It stands in the calendar. */
  readonly is_booked?: 1;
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

/** Whether the client has been told that a session takes place which isn't in the calendar yet. */
export const isToBook = ({ now }: Context, { status, is_booked, date }: SessionRequest): boolean =>
  status === SessionRequestStatus.APPROVED && !is_booked && date > timeOf(now);

interface Booking {
  /** The request from which it is booked. */
  readonly id: string | null;
  readonly clients: readonly string[];
  readonly date: string;
}

/** Two may have the form open of the session that a client has asked for. */
export function checkToBook(context: Context, { id, clients }: Booking): void {
  const { client_id = '', request } = messages(context).find(id) ?? {};
  if (!request || !clients.includes(client_id)) return;
  if (request.is_booked) throw refuse('This session has already been booked.');
  if (request.status !== SessionRequestStatus.APPROVED) throw refuse('This request is no longer approved.');
}

/**
 * Notes that sessions which clients have asked for were booked for them: by the request `id`, or by hand for that time, also before
 * the request was answered.
 */
export function keepBooked(context: Context, { id, clients, date }: Booking): void {
  for (const { id: own, client_id, request } of messages(context).all()) {
    if (!request || !clients.includes(client_id)) continue;
    if (own === id || request.date === date)
      messages(context).change(own, { request: { ...request, is_booked: 1 } });
  }
}

export function messageFor(context: Context, id: unknown): Stored<Message> {
  const message = recordFor(context, messages, id);
  if (message.removed_by === sideOf(context))
    throw refuse('This message no longer exists.', { gone: message.id });
  if (!ownTest(context)(message)) throw refuse(NOT_ALLOWED);
  return message;
}
