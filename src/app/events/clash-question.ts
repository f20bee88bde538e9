import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { bulletList, markup } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';

/**
 * The service's reply: the dates of the clashes, under the keys of `TEXTS`, and the names of busy clients in `busy_clients`.
 * Or just true if there is another event.
 */
export type Clashes = unknown;

const TEXTS = {
  dates: 'There is already another event booked in during this time frame.',
  clients: 'A client is already booked at this time.',
  requests: "A session was approved for this time, but isn't booked yet.",
  unavailable: 'The trainer is unavailable on:',
};

/** Asks before events are saved at a time when the trainer or a client isn't free. Null if there is nothing to ask. */
export function clashQuestion(clashes: Clashes): WriteQuestion | null {
  const found = (clashes && typeof clashes === 'object' ? clashes : {}) as Readonly<
    Record<string, readonly string[]>
  >;
  const texts = Object.entries(TEXTS).flatMap(([name, text]) => {
    const dates = found[name] ?? [];
    const shown = (name === 'clients' && busyText(found['busy_clients'])) || text;
    return dates.length > 0 ? [shown, bulletList(firstOf(dates.map(whenOf)))] : [];
  });
  if (isTrue(clashes)) texts.push(TEXTS.dates);
  if (!texts.length) return null;
  return {
    header: 'Are you sure',
    message: [...texts, 'Are you sure you want to continue?'].join('<br/>'),
    yesFields: { clashes_seen: clashes },
  };
}

/** "Ana Lima is already booked at this time." */
const busyText = (names: readonly string[] = []) =>
  names.length &&
  markup`${firstOf(names).join(', ')} ${names.length > 1 ? 'are' : 'is'} already booked at this time.`;

const whenOf = (date: string) => format('EEE d MMM yyyy, h:mm aa', date, DATE_TIME_PATTERN);

/** For a write whose reply has clashes, as somebody else may have booked the time since. */
export const newClashQuestion = ({ clashes }: ServerRecord): WriteQuestion | null => clashQuestion(clashes);
