import { addDays } from 'date-fns';
import { momentOf } from '../../core/records/clock.ts';

/** How many periods of a rollover are known ahead. */
export const PERIODS_AHEAD = 12;

interface DateSpan {
  readonly from: Date;
  /** The first moment after it. */
  readonly to: Date;
}

/** The periods of a recurring payment from the day on which it starts. Their code is their length in days, also of a month. */
export const recurringSpans = (start: Date, period: string, count: number): readonly DateSpan[] =>
  Array.from({ length: count }, (_, at) => ({
    from: addDays(start, at * Number(period)),
    to: addDays(start, (at + 1) * Number(period)),
  }));

const secondsOf = (date: Date) => Math.floor(momentOf(date.getTime()) / 1000);

/** What a period is known by before it is stored: the midnights of the business, in seconds. */
export const spanKey = ({ from, to }: DateSpan): string => `${secondsOf(from)}-${secondsOf(to)}`;
