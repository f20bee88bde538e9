import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';

export interface Note {
  readonly client_id: string;
  readonly note_body: string;
  readonly created_date: string;
  /** A deletion can be taken back. */
  readonly is_deleted: 0 | 1;
}

export const clientNotes = (context: Context): Collection<Note> => context.collection('client_note');
