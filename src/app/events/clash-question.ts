import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { bulletList, markup } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';

/** The service's reply: `FoundClashes`, or just true if there is another event. */
export type Clashes = unknown;

/** The dates that clash, by reason. */
interface FoundClashes {
  readonly dates?: readonly string[];
  readonly clients?: readonly string[];
  /** Their names. */
  readonly busy_clients?: readonly string[];
  readonly requests?: readonly string[];
  readonly unavailable?: readonly string[];
}

const ANOTHER_EVENT = 'There is already another event booked in during this time frame.';

interface Clash {
  /** Markup */
  readonly text: string;
  readonly dates: readonly string[];
}

function clashesIn(clashes: Clashes): readonly Clash[] {
  if (isTrue(clashes)) return [{ text: ANOTHER_EVENT, dates: [] }];
  const found = (clashes ?? {}) as FoundClashes;
  const { dates = [], clients = [], busy_clients, requests = [], unavailable = [] } = found;
  return [
    { text: ANOTHER_EVENT, dates },
    { text: busyText(busy_clients), dates: clients },
    { text: "A session was approved for this time, but isn't booked yet.", dates: requests },
    { text: 'The trainer is unavailable on:', dates: unavailable },
  ].filter((clash) => clash.dates.length > 0);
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
const busyText = (names: readonly string[] = []): string =>
  names.length
    ? markup`${firstOf(names).join(', ')} ${names.length > 1 ? 'are' : 'is'} already booked at this time.`
    : 'A client is already booked at this time.';

const whenOf = (date: string) => format('EEE d MMM yyyy, h:mm aa', date, DATE_TIME_PATTERN);

/** For a write whose reply has clashes, as somebody else may have booked the time since. */
export const newClashQuestion = ({ clashes }: ServerRecord): WriteQuestion | null => clashQuestion(clashes);
