import { readRecord } from '@core/records/read-record';
import type { EventUses } from './event-location.model';

/** A kind of session or class, which gives events their colour in the calendar. */
export class EventCategoryModel {
  static readonly CODE = 'eventscategories';
  static readonly CATEGORY_REQUEST = 'event_category';
  static readonly NO_ASSIGNED_CATEGORY = { id: '', name: 'No category assigned' } as const;
  static readonly ALL_CATEGORY_KEY = 'all_category';
  static readonly DEFAULT_COLOR = '#99ccff';
  static readonly DEFAULT_COLOR_TEXT = '#2e3947';

  declare readonly id: string;
  declare readonly name: string;
  /** Classes and sessions have categories of their own. */
  declare readonly is_class: boolean;
  declare readonly color?: string | null;
  /** The colour of text on it. */
  declare readonly color_text?: string | null;
  /** Removed: can't be chosen for events, but some may still have it. */
  declare readonly is_removed: boolean;
  /** The events and templates that use it. */
  declare readonly uses?: EventUses;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_class', 'is_removed'] });
  }
}
