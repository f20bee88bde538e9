import { readRecord } from '@core/records/read-record';

/** A short note for a day. */
export class ReminderModel {
  /** Absent until it is saved. */
  declare readonly id?: string;
  declare readonly description?: string;
  /** "yyyy-MM-dd" */
  declare readonly date: string;
  /** Highlighted in the list. */
  declare readonly is_starred: boolean;
  /** Set when it is about a client: it is changed where the client is looked after. */
  declare readonly client_id?: string | null;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_starred'] });
  }
}
