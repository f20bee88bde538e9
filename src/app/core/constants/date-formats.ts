/** The date formats of the `dateTime` pipe. */
export class DateFormats {
  /**
   * Each value is its own member's name. They are keys for the pipe, not patterns such as
   * dd/MM/yyyy.
   */
  static readonly FULL_DATE_PIPE = 'FULL_DATE_PIPE';
  static readonly HOUR_MIN_12H = 'HOUR_MIN_12H';
  static readonly START_TIME_DETAILS = 'START_TIME_DETAILS';
  static readonly SHORT_DAY_MONTH = 'SHORT_DAY_MONTH';
  static readonly EVENT_DATE = 'EVENT_DATE';
  static readonly TRAINER_FORMAT = 'TRAINER_FORMAT';
}
