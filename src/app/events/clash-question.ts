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

interface Clash {
  /** Markup */
  readonly text: string;
  readonly dates: readonly string[];
}

function clashesIn(clashes: Clashes): readonly Clash[] {
  if (isTrue(clashes)) return [{ text: TEXTS.dates, dates: [] }];
  const found = (clashes && typeof clashes === 'object' ? clashes : {}) as Readonly<
    Record<string, readonly string[]>
  >;
  return Object.entries(TEXTS).flatMap(([name, text]) => {
    const dates = found[name] ?? [];
    return dates.length
      ? [{ text: (name === 'clients' && busyText(found['busy_clients'])) || text, dates }]
      : [];
  });
}

/** Says who isn't free, or "". For a single event, whose date is already on the screen. */
export const clashText = (clashes: Clashes): string =>
  clashesIn(clashes)
    .map(({ text }) => text)
    .join('<br/>');

/** Asks before events are saved at a time when the trainer or a client isn't free. Null if there is nothing to ask. */
export function clashQuestion(clashes: Clashes): WriteQuestion | null {
  const texts = clashesIn(clashes).flatMap(({ text, dates }) =>
    dates.length ? [text, bulletList(firstOf(dates.map(whenOf)))] : [text],
  );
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
