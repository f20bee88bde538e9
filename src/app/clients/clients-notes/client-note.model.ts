import { readRecord } from '@core/records/read-record';

/** A staff member's note about a client. */
export class ClientNoteModel {
  declare readonly id?: string;
  declare readonly note_body?: string;
  /** "yyyy-MM-dd" */
  declare readonly created_date?: string;
  /** Removed during this visit. The note stays visible so that it can be restored. */
  declare readonly isDeleted?: boolean;

  constructor(data: object = {}) {
    readRecord<ClientNoteModel>(this, data);
  }
}
