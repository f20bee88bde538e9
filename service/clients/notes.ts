import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { writesTo } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { clientNotes } from './note-record.ts';
import type { Note } from './note-record.ts';

function noteFor(context: Context, id: unknown): Stored<Note> {
  const note = clientNotes(context).get(id);
  clientFor(context, note.client_id);
  return note;
}

const written = ({ id, note_body, created_date }: Stored<Note>) => ({ id, note_body, created_date });

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const noteCodes: Area = {
  codes: {
    get_client_notes: {
      needs,
      get: (request, context) => {
        const client = clientFor(context, request['client_id']);
        return clientNotes(context)
          .where((note) => note.client_id === client.id && !note.is_deleted)
          .reverse()
          .map(written);
      },
    },
    client_note: {
      needs,
      ...writesTo<Note>({
        records: clientNotes,
        idIn: 'note_id',
        values: (request, context, before) => ({
          created_date: dayOf(context.now),
          is_deleted: 0,
          ...before,
          client_id: before?.client_id ?? clientFor(context, request['client_id']).id,
          note_body: text(request['note_body']),
        }),
        saved: (note) => ({ success: true, new_note: written(note) }),
      }),
      delete: (request, context) => {
        clientNotes(context).change(noteFor(context, request['delete_id']).id, { is_deleted: 1 });
      },
    },
    client_note_undo_deletion: {
      needs,
      set: (request, context) => {
        clientNotes(context).change(noteFor(context, request['note_id']).id, { is_deleted: 0 });
      },
    },
  },
};
