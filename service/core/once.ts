import { createHash } from 'node:crypto';
import type { Context } from './context.ts';
import type { Refusal } from './refusal.ts';
import { text } from './values.ts';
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
