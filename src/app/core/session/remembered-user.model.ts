import { readRecord } from '@core/records/read-record';

/** An account that this device signs in to without a password. */
export class RememberedUserModel {
  declare readonly key: string;
  declare readonly session_id: string;
  declare readonly name?: string;
  declare readonly business_name?: string;
  /** Set for clients only. */
  declare readonly client_id?: string;
  declare readonly photo: string;

  constructor(data: object = {}) {
    readRecord(this, data, { photos: ['photo'] });
  }
}
