import { readRecord } from '@core/records/read-record';

/** How many events have it that are over, and how many to come. */
export interface EventUses {
  readonly past: number;
  readonly coming: number;
  /** The names of the templates that have it. */
  readonly templates?: readonly string[];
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
  /** What would miss it. */
  declare readonly uses?: EventUses;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
