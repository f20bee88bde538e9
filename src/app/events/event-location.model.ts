import { readRecord } from '@core/records/read-record';

/** How many past and upcoming events use an entry. */
export interface EventUses {
  readonly past: number;
  readonly upcoming: number;
  /** The names of the templates that use it. */
  readonly templates?: readonly string[];
}

export class EventLocationModel {
  static readonly CODE = 'eventslocations';
  static readonly EVENT_LOCATION_REQUEST = 'event_location';
  static readonly ALL_LOCATIO_KEY = 'all_location';

  declare readonly id: string;
  declare readonly name: string;
  /** Removed: can't be chosen for events, but some may still have it. */
  declare readonly is_removed: boolean;
  /** The events and templates that use it. */
  declare readonly uses?: EventUses;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
