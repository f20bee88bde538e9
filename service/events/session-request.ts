import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import type { Event } from './event-record.ts';

/** A session that a client has asked for, and the message that says so. */
export interface SessionRequest extends Pick<
  Event,
  'date' | 'duration' | 'trainer_id' | 'location_id' | 'session_type_id'
> {
  readonly client_id: string;
  readonly message_id: string;
  /** "1" until the business has answered. */
  readonly status: string;
}

export const sessionRequests = (context: Context): Collection<SessionRequest> =>
  context.collection('session_request');
