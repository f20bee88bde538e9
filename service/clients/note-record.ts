import { kind } from '../core/kind.ts';
import { requiredClientId } from '../core/list.ts';
import { dayOf } from '../core/dates.ts';
import { flag, longText } from '../core/values.ts';

/** What the business notes about a client. A note that is removed can be brought back. */
export const clientNotes = kind(
  'client_note',
  { client_id: requiredClientId, note_body: longText },
  (context) => ({
    created_date: dayOf(context.now),
    is_deleted: flag(0),
  }),
);
