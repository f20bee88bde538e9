/**
 * Defines the periods in which something repeats, and the words for them. A period is identified
 * by its code, a string such as '14', which links the numbered constants, REPEAT_TITLES and
 * REPEAT_TYPES, so a new period has to be added to all three. Weekdays have a separate numbering
 * from 1 to 7.
 */
export interface RepeatPeriod {
  readonly id: string;
  readonly durationTitle: string;
  readonly rolloverTitle: string;
  readonly periodTitle: string;
}

/**
 * Monday is 1 and Sunday is 7, as in ISO 8601. JavaScript's getDay() returns 0 for Sunday, which
 * has no entry here and has to be turned into 7 first.
 */
const WEEKDAYS = {
  1: 'Monday',
  2: 'Tuesday',
  3: 'Wednesday',
  4: 'Thursday',
  5: 'Friday',
  6: 'Saturday',
  7: 'Sunday',
};

export class RepeatTypes {
  static readonly DAILY_TYPE = 'daily';
  static readonly WEEKLY_TYPE = 'weekly';
  static readonly FORTNIGHTLY_TYPE = 'fortnightly';
  static readonly MONTHLY_TYPE = 'monthly';
  static readonly YEARLY_TYPE = 'yearly';
  static readonly RANGE_TYPE = 'range';

  /** The codes are the length of the period in days, as several screens calculate with them. */
  static readonly DAY_NUM_TYPE = '1';
  static readonly WEEKLY_NUM_TYPE = '7';
  static readonly FORTNIGHT_NUM_TYPE = '14';
  static readonly WEEK3_NUM_TYPE = '21';
  static readonly WEEK4_NUM_TYPE = '28';
  /**
   * A nominal month: twelve of them make 360 days, not 365.
   */
  static readonly MONTHLY_NUM_TYPE = '30';
  static readonly MONTH6_NUM_TYPE = '182';
  static readonly YEARLY_NUM_TYPE = '365';

  /** In periods. A higher number is almost certainly a typing mistake. */
  static readonly LONGEST_TERM = 1000;

  /**
   * Memberships look for these words in the duration texts of the service, so they must not contain digits or an "s".
   */
  static readonly REPEAT_TITLES: Readonly<Record<string, string>> = {
    1: 'day',
    7: 'week',
    14: 'fortnight',
    21: 'three-week',
    28: 'four-week',
    30: 'month',
    182: 'half-year',
    365: 'year',
  };

  /**
   * Property keys are strings, so 14 and '14' both give 'fortnight'. An unknown code such as 5, an
   * empty one or null gives ''. The own-property test keeps an inherited name such as
   * 'constructor' from returning a function. The table is read through this, so call the method on
   * the class instead of passing it on as a bare callback.
   */
  static titleOf(code: string | number | null | undefined): string {
    return (code && Object.hasOwn(this.REPEAT_TITLES, code) && this.REPEAT_TITLES[code]) || '';
  }

  /**
   * The ids are the keys of REPEAT_TITLES, and periodTitle repeats its words. The ban on digits
   * and "s" doesn't extend to durationTitle, which has '3-weeks'.
   */
  static readonly REPEAT_TYPES: readonly RepeatPeriod[] = [
    { id: '1', durationTitle: 'days', rolloverTitle: 'Daily', periodTitle: 'day' },
    { id: '7', durationTitle: 'weeks', rolloverTitle: 'Weekly', periodTitle: 'week' },
    { id: '14', durationTitle: 'fortnights', rolloverTitle: 'Fortnightly', periodTitle: 'fortnight' },
    { id: '21', durationTitle: '3-weeks', rolloverTitle: 'Three-weekly', periodTitle: 'three-week' },
    { id: '28', durationTitle: '4-weeks', rolloverTitle: 'Four-weekly', periodTitle: 'four-week' },
    { id: '30', durationTitle: 'months', rolloverTitle: 'Monthly', periodTitle: 'month' },
    { id: '182', durationTitle: '6-months', rolloverTitle: 'Half-yearly', periodTitle: 'half-year' },
    { id: '365', durationTitle: 'years', rolloverTitle: 'Yearly', periodTitle: 'year' },
  ];

  static readonly WEEK_COLS: Readonly<Record<string, string>> = {
    1: 'Mon',
    2: 'Tue',
    3: 'Wed',
    4: 'Thu',
    5: 'Fri',
    6: 'Sat',
    7: 'Sun',
  };
  /**
   * Both names refer to the one WEEKDAYS object, not to copies.
   */
  static readonly WEEK_COLS_LONG: Readonly<Record<string, string>> = WEEKDAYS;
  static readonly WEEKDAYS_COL_FULL: Readonly<Record<string, string>> = WEEKDAYS;
}
