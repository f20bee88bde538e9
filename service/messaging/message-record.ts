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
  /** The calendar event booked from this request, which may have been removed since. */
  readonly session_id?: string;
  /** The client's choices, and their price. */
  readonly service?: string;
  readonly session_type_id?: string;
  readonly location_id?: string;
  readonly category_id?: string;
  readonly cost?: number;
  /** Whether the template has no price, as it's paid with credits. */
  readonly isUnpriced?: boolean;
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
  readonly isReminder?: boolean;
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

/** A session counts as booked for good, as the client is notified if it's moved, cancelled or removed later. */
export const isSessionBooked = ({ request }: Pick<Message, 'request'>): boolean =>
  Boolean(request?.session_id);

/** Whether a request for an upcoming session was approved, but the session isn't in the calendar yet. */
export const isToBook = (context: Context, message: Pick<Message, 'request'>): boolean =>
  message.request?.status === SessionRequestStatus.APPROVED &&
  message.request.date > timeOf(context.now) &&
  !isSessionBooked(message);

/** The price of a requested session. If the client hasn't read one, they expect the price agreed with them, if any. */
export function requestedCost(
  context: Context,
  { client_id, request }: Pick<Message, 'client_id' | 'request'>,
): number | undefined {
  const hasReadCost = request?.session_type_id && !request.isUnpriced;
  const own = !hasReadCost && context.clients.find(client_id)?.default_session_cost;
  return own || request?.cost;
}

interface ApprovedRequest extends SessionRequest {
  readonly client_id: string;
}

/** The approved requests whose sessions still have to be booked with a trainer. */
export const requestsToBook = (context: Context, trainerId: string): readonly ApprovedRequest[] =>
  messages(context)
    // Once the business has deleted the message, the session can't be booked from it any more.
    .where((message) => message.removed_by !== 'business' && isToBook(context, message))
    .flatMap(({ client_id, request }) =>
      request?.trainer_id === trainerId ? [{ ...request, client_id }] : [],
    );

/** Marks a request as booked. Refuses to book it twice, as two trainers may have its form open. */
export function linkRequest(
  context: Context,
  id: string | null,
  { session_id, clients }: { readonly session_id: string; readonly clients: readonly string[] },
): void {
  const message = messages(context).find(id);
  if (!message?.request || !clients.includes(message.client_id)) return;
  if (isSessionBooked(message)) throw refuse('This session has already been booked.');
  if (message.request.status !== SessionRequestStatus.APPROVED)
    throw refuse('This request is no longer approved.');
  messages(context).change(message.id, { request: { ...message.request, session_id } });
}

export function messageFor(context: Context, id: unknown): Stored<Message> {
  const message = recordFor(context, messages, id);
  if (message.removed_by === sideOf(context))
    throw refuse('This message no longer exists.', { gone: message.id });
  if (!ownTest(context)(message)) throw refuse(NOT_ALLOWED);
  return message;
}
