import { kind } from '../core/kind.ts';
import { requiredClientId } from '../core/list.ts';
import { dayOf } from '../core/dates.ts';
import { flag, longText } from '../core/values.ts';

/** Removed notes are kept, as they can be restored. */
export const clientNotes = kind(
  'client_note',
  { client_id: requiredClientId, note_body: longText },
  (context) => ({
    created_date: dayOf(context.now),
    is_deleted: flag(0),
  }),
);
