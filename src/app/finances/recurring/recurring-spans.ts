import { addDays } from 'date-fns';
import { momentOf } from '../../core/records/clock.ts';

/** How many upcoming periods are created for a payment without an end. */
export const PERIODS_AHEAD = 12;

interface DateSpan {
  readonly from: Date;
  /** Exclusive. */
  readonly to: Date;
}

/** One period of a recurring payment; the first has the index 0. `period` is the length in days; a month has 30. */
export const recurringSpan = (start: Date, period: string, index: number): DateSpan => ({
  from: addDays(start, index * Number(period)),
  to: addDays(start, (index + 1) * Number(period)),
});

/** The first periods of a recurring payment. */
export const recurringSpans = (start: Date, period: string, count: number): readonly DateSpan[] =>
  Array.from({ length: count }, (_, index) => recurringSpan(start, period, index));

const secondsOf = (date: Date) => Math.floor(momentOf(date.getTime()) / 1000);

/** The id of an unsaved period: its start and end at midnight in the business's time zone, in seconds. */
export const spanKey = ({ from, to }: DateSpan): string => `${secondsOf(from)}-${secondsOf(to)}`;
