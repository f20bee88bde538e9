/*
 * Lets users with the clients permission list, write, remove and restore the notes about a client.
 * Removal only sets `is_deleted`, which the list filters out, so restoring is a matter of clearing
 * it.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import { isDay } from '../core/dates.ts';
import type { RecordOf } from '../core/kind.ts';
import { ofClient, recordFor, writesTo } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { clientNotes } from './note-record.ts';

/**
 * Shared by the list and the reply to a save, so both return a note in the same shape, without
 * `is_deleted`.
 */
const written = (note: Stored<RecordOf<typeof clientNotes>>) => pick(note, 'id', 'note_body', 'created_date');

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const noteCodes: Area = {
  codes: {
    get_client_notes: {
      needs,
      get: ofClient(clientNotes, () => written, { where: () => (note) => !note.is_deleted }),
    },
    client_note: {
      needs,
      ...writesTo(clientNotes, {
        idIn: 'note_id',
        // New notes get today's date unless another is sent.
        values: ({ created_date }) => (isDay(created_date) ? { created_date } : {}),
        saved: (note) => ({ success: true, new_note: written(note) }),
      }),
      // The note is looked up through `recordFor` with the user's context before its id is used
      // for the change.
      delete: (request, context) => {
        const note = recordFor(context, clientNotes, request['delete_id']);
        clientNotes(context).change(note.id, { is_deleted: 1 });
      },
    },
    client_note_undo_deletion: {
      needs,
      set: (request, context) => {
        const note = recordFor(context, clientNotes, request['note_id']);
        clientNotes(context).change(note.id, { is_deleted: 0 });
      },
    },
  },
};
