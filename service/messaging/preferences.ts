/*
 * Records which notifications a client has turned off, so that a client without a record gets them
 * all. Reading, saving and the test before sending share the names built from channel and topic,
 * such as `sms_booking_notifications`, and use the client's first record.
 */
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

/** The topics that clients can turn off. */
const TOPICS = ['booking', 'payment', 'packages_memberships', 'marketing_news_promos'] as const;
export type Topic = (typeof TOPICS)[number];

const nameOf = (channel: string, topic: Topic) => `${channel}_${topic}_notifications`;
const PREFERENCES = TOPICS.flatMap((topic) => [nameOf('email', topic), nameOf('sms', topic)]);

interface Preferences {
  readonly client_id: string;
  readonly off: readonly string[];
}

const preferencesIn = (context: Context): Collection<Preferences> => context.collection('preferences');

const offFor = (context: Context, client: string) =>
  preferencesIn(context).where(({ client_id }) => client_id === client)[0];

export function preferencesOf(context: Context, client: string): object {
  const off = offFor(context, client)?.off;
  return Object.fromEntries(PREFERENCES.map((name) => [name, off?.includes(name) ? 0 : 1]));
}

/** Keeps preferences that the request leaves out, so that nobody is opted in again by accident. */
export function savePreferences(context: Context, client_id: string, request: Fields): void {
  const before = offFor(context, client_id);
  // A name missing from the request stays off only if it was off before. Without a record,
  // `undefined` drops it, so it stays on. Other fields of the request are ignored.
  const off = PREFERENCES.filter((name) =>
    Object.hasOwn(request, name) ? !flag(request[name]) : before?.off.includes(name),
  );
  if (before) preferencesIn(context).change(before.id, { off });
  else preferencesIn(context).add({ client_id, off });
}

/**
 * Also true for a channel such as 'message', whose names are never stored.
 */
export const acceptsMessages = (context: Context, client: string, channel: string, topic: Topic): boolean =>
  !offFor(context, client)?.off.includes(nameOf(channel, topic));
