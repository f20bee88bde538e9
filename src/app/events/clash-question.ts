import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';

/**
 * The service's reply: true if the trainer has something else at the time of the event. For several events, the dates of
 * which this is true, and those in unavailable time.
 */
export type Clashes = unknown;

/** Asks before events are saved at a time for which the trainer isn't free. Null if there is nothing to ask. */
export function clashQuestion(clashes: Clashes): WriteQuestion | null {
  const { dates = [], unavailable = [] } = (clashes && typeof clashes === 'object' ? clashes : {}) as {
    readonly dates?: readonly string[];
    readonly unavailable?: readonly string[];
  };
  const isDouble = dates.length > 0 || isTrue(clashes);
  if (!isDouble && !unavailable.length) return null;
  const message = [
    isDouble && 'There is already another event booked in during this time frame.',
    dateList(dates),
    unavailable.length > 0 && 'The trainer is unavailable on:',
    dateList(unavailable),
    'Are you sure you want to continue?',
  ];
  return {
    header: 'Are you sure',
    message: message.filter(Boolean).join('<br/>'),
    yesFields: { clashes_seen: clashes },
  };
}

const dateList = (dates: readonly string[]) =>
  dates.length > 0 &&
  `<b>${firstOf(dates.map((date) => format('EEE d MMM yyyy, h:mm aa', date, DATE_TIME_PATTERN))).join('<br/>')}</b>`;

/** For a write whose reply has clashes, as somebody else may have booked the time since. */
export const newClashQuestion = ({ clashes }: ServerRecord): WriteQuestion | null => clashQuestion(clashes);
