import { readRecord } from '@core/records/read-record';

/** A time slot in which a trainer is available or unavailable. */
export class BlockFrameModel {
  static readonly BLOCKED_TYPE = 'blocked';
  static readonly AVAIL_TYPE = 'avail';

  /** Absent until it is saved. */
  declare readonly id?: string;
  /** "yyyy-MM-dd" */
  declare readonly date: string;
  declare readonly is_blocked: boolean;
  declare readonly wholeday: boolean;
  declare readonly is_recurring: boolean;
  declare readonly frequency: number | null;
  declare readonly block_description?: string | null;
  /** The trainer it applies to. In the editor: the trainer who created it. */
  declare readonly trainer_id?: string | null;

  // In the calendar
  /** Seconds since midnight. */
  declare readonly seconds_from: number;
  declare readonly seconds_to: number;
  /** "9:00 am" */
  declare readonly format_from?: string;
  declare readonly format_to?: string;
  /** Colours chosen by the business. If empty, the calendar's defaults apply. */
  declare readonly block_avail_color?: string | null;
  declare readonly block_blocked_color?: string | null;
  /** Percent. 0 for the calendar's default. */
  declare readonly block_blocked_opacity: number;
  declare readonly week_day: number;

  // In the editor
  /** "" until chosen. */
  declare readonly type: string;
  declare readonly slot_trainer_id?: string | null;
  /** "HH:mm" */
  declare readonly start_time?: string;
  declare readonly end_time?: string;
  /** A period code of `RepeatTypes`. */
  declare readonly frequency_type?: string | null;
  /** Weekdays, from "1" for Monday to "7" for Sunday. */
  declare readonly repeat_days: Readonly<Record<string, boolean>>;
  declare readonly until_date?: string;
  /** The first and last day of a time slot that covers several days. */
  declare readonly start_date?: string;
  declare readonly end_date?: string;

  constructor(data: object = {}) {
    readRecord(
      this,
      { repeat_days: {}, ...data },
      {
        flags: ['is_blocked', 'wholeday', 'is_recurring'],
        wholes: ['frequency', 'week_day', 'block_blocked_opacity', 'seconds_from', 'seconds_to'],
      },
    );
  }
}
