/*
 * Turns an event into the texts that clients read: one line with its start and end, and groups of
 * labelled facts. Both functions depend on their arguments alone, so the caller has to pass in the
 * settings that hide or show a fact.
 */
import { addSeconds } from '@core/records/clock';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { lengthText } from '@core/records/texts';
import type { EventDisplay } from '@app/events/event-row/event-display';
import type { EventModel } from '@app/events/event.model';

export type Fact = readonly [label: string, value: string];

const START = 'h:mm aa';
const START_AND_DAY = 'h:mm aa | dd MMMM, EEEE';

const write = (pattern: string, time: string) => format(pattern, time, DATE_TIME_PATTERN);

/** "9:00 AM - 10:00 AM | 12 March, Thursday", or with both days if the event ends after midnight. */
export function timeSpan(event: EventModel): string {
  if (!event.id) return '';
  const end = addSeconds(event.date, event.minutes * 60);
  // Compares the yyyy-mm-dd part. 23:30 plus 60 minutes falls on the next date, so the start gets
  // its day as well.
  const isOneDay = event.date.slice(0, 10) === end.slice(0, 10);
  return `${write(isOneDay ? START : START_AND_DAY, event.date)} - ${write(START_AND_DAY, end)}`;
}

export interface FactRules {
  readonly hidesClassPrices: boolean;
  readonly showsSpacesLeft: boolean;
}

/** The facts about an event for clients: location and price first, then the time. */
export function eventFacts(
  event: EventModel,
  display: Pick<EventDisplay, 'locationName' | 'bookedInfo' | 'price'>,
  { hidesClassPrices, showsSpacesLeft }: FactRules,
): readonly (readonly Fact[])[] {
  const { class_left_spaces: left } = event.event_settings;
  const where: Fact[] = [['Location', display.locationName]];
  // The setting hides prices of classes but not of other sessions. How the event was booked, if
  // known, replaces the price.
  if (!event.is_class || !hidesClassPrices) where.push(['Price', display.bookedInfo || display.price]);
  // The number 0 is falsy, but the string "0" isn't and needs its own check.
  if (showsSpacesLeft && left && left !== '0') where.push(['Spaces left', String(left)]);
  const when: Fact[] = [
    ['Date', write('dd MMM, EEE', event.date)],
    ['Start time', write('h:mm a', event.date)],
    ['Duration', lengthText(event.minutes, 'minute')],
  ];
  // Drops facts without a value, such as an empty location. If none remain, the group goes too, so
  // no empty list is drawn.
  const known = where.filter(([, value]) => value);
  return known.length ? [known, when] : [when];
}
