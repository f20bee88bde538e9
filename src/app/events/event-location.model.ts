import { readRecord } from '@core/records/read-record';

/** Where the business holds its events. */
export class EventLocationModel {
  static readonly CODE = 'eventslocations';
  static readonly EVENT_LOCATION_REQUEST = 'event_location';
  static readonly ALL_LOCATIO_KEY = 'all_location';

  declare readonly id: string;
  declare readonly name: string;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
