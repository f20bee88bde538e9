import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';

export interface Message {
  readonly client_id: string;
  readonly from: 'business' | 'client';
  readonly type: 'message' | 'email' | 'sms';
  readonly subject: string;
  /** Markup. */
  readonly text: string;
  readonly date: string;
  readonly is_read: 0 | 1;
}

export const messages = (context: Context): Collection<Message> => context.collection('message');
