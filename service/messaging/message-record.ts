import { sightOf } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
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
  const sees = context.isClient ? (id: string) => id === context.clientId : sightOf(context);
  return ({ client_id, removed_by }) => removed_by !== side && sees(client_id);
}

/** Notes that a session which a client has asked for was booked for them. */
export function keepBooked(context: Context, id: string | null, clients: readonly string[]): void {
  const message = id ? messages(context).find(id) : undefined;
  if (!message?.request || !clients.includes(message.client_id)) return;
  messages(context).change(message.id, { request: { ...message.request, is_booked: 1 } });
}

export function messageFor(context: Context, id: unknown): Stored<Message> {
  const message = recordFor(context, messages, id);
  if (message.removed_by === sideOf(context)) throw refuse('This message no longer exists.');
  if (!ownTest(context)(message)) throw refuse(NOT_ALLOWED);
  return message;
}
