/*
 * Boils a reply down to one warning: a day off comes first for a class, a blocked window gets a
 * fixed sentence, and other warnings are joined and passed through as sent.
 */
import { type Reply, stripData } from '@core/data/reply';

/**
 * Compared with lowercased text, so a capital letter here would stop it from ever matching.
 */
const BLOCKED = 'this date and time is inside blocked time frame.';

/** Why the trainer may not be available then, as markup, or "". */
export function rosterWarning(reply: Reply, isClass: boolean): string {
  const { roster_warning, blocked_warning, is_day_off } = stripData<{
    readonly roster_warning?: string;
    readonly blocked_warning?: string;
    readonly is_day_off?: unknown;
  }>(reply, reply.message, {});
  if (isClass && is_day_off) return "This trainer is away that day, so clients can't book this class";
  const warning = `${roster_warning ?? ''}${blocked_warning ?? ''}`;
  return warning.toLowerCase().includes(BLOCKED) ? 'This time is within an unavailable window' : warning;
}
