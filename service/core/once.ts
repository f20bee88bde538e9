import { createHash } from 'node:crypto';
import { subMinutes } from 'date-fns';
import type { Context } from './context.ts';
import { timeOf } from './dates.ts';
import type { Refusal } from './refusal.ts';
import { flag, idsOf, text } from './values.ts';
import type { Fields } from './values.ts';

interface Done {
  readonly key: string;
  readonly content: string;
  readonly reply: unknown;
}

/**
 * Runs `act` only once, even if a form is sent again because the reply was lost. The form identifies itself by a `key`;
 * without one, `act` always runs. Throws `isChanged` if the form was changed after it was first sent.
 */
export function once<T>(context: Context, key: unknown, sent: Fields, isChanged: Refusal, act: () => T): T {
  const done = context.collection<Done>('done_once');
  const name = text(key);
  const content = createHash('sha256').update(JSON.stringify(sent)).digest('hex');
  const [before] = name ? done.where((other) => other.key === name) : [];
  if (before && before.content !== content) throw isChanged;
  if (before) return before.reply as T;
  const reply = act();
  if (name) done.add({ key: name, content, reply });
  return reply;
}

/** In minutes. Within this time, somebody else may have been selling or collecting the same. */
const RECENT_MINUTES = 15;

/**
 * Tests whether somebody else has just made a sale or payment, so that the user can be asked before making the same
 * one. Ignores those whose ids are in `seen`, and all of them if the user has confirmed with `is_again`.
 */
export function justMadeTest(context: Context, { is_again }: Fields, seen: unknown) {
  const since = timeOf(subMinutes(context.now, RECENT_MINUTES));
  const seenIds = idsOf(seen);
  return (id: string, time: string, trainerId: string | null = null): boolean =>
    !flag(is_again) && time >= since && trainerId !== context.trainerId && !seenIds.includes(id);
}
