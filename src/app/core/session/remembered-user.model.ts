import { readRecord } from '@core/records/read-record';

/** An account that can sign in on this device without a password. */
export class RememberedUserModel {
  declare readonly key: string;
  declare readonly session_id: string;
  declare readonly name?: string;
  declare readonly business_name?: string;
  declare readonly client_id?: string;
  declare readonly photo: string;

  constructor(data: object = {}) {
    readRecord(this, data, { photos: ['photo'] });
  }
}
