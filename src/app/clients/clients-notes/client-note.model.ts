import { readRecord } from '@core/records/read-record';

/** What somebody of the business has noted about a client. */
export class ClientNoteModel {
  declare readonly id?: string;
  declare readonly note_body?: string;
  /** "yyyy-MM-dd" */
  declare readonly created_date?: string;
  /** Removed during this visit: it stays in sight, and can be brought back. */
  declare readonly isDeleted?: boolean;

  constructor(data: object = {}) {
    readRecord<ClientNoteModel>(this, data);
  }
}
