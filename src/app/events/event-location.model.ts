import { readRecord } from '@core/records/read-record';

/** How many events that are over, and how many to come. */
export interface EventUses {
  readonly past: number;
  readonly coming: number;
}

/** Where the business holds its events. */
export class EventLocationModel {
  static readonly CODE = 'eventslocations';
  static readonly EVENT_LOCATION_REQUEST = 'event_location';
  static readonly ALL_LOCATIO_KEY = 'all_location';

  declare readonly id: string;
  declare readonly name: string;
  /** It can't be chosen any more, but events still have it. */
  declare readonly is_removed: boolean;
  /** How many events have it. */
  declare readonly uses?: EventUses;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
