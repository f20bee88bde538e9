import { readRecord } from '@core/records/read-record';

export class ReminderModel {
  /** Absent until it is saved. */
  declare readonly id?: string;
  declare readonly description?: string;
  /** "yyyy-MM-dd" */
  declare readonly date: string;
  /** Highlighted in the list. */
  declare readonly is_starred: boolean;
  /** Set if the reminder is about a client. It can only be edited on the client's page. */
  declare readonly client_id?: string | null;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_starred'] });
  }
}
