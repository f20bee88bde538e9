/*
 * Builds the header texts from the form's values, leaving out parts that are empty.
 */
import { clockText, format, minutesOf } from '@core/records/days';
import type { EventForm } from './event-form';

/** Page header: the day, with time and length below it. */
export interface EventHead {
  readonly title: string;
  readonly subtitle: string;
}

const PARTS = ' &nbsp;|&nbsp; ';

/** "9:05am" */
export const shortTime = (minutes: number): string => clockText(minutes).replace(' ', '');

export const headOf = (day: string, parts: readonly string[]): EventHead => ({
  title: format('EEEE, dd MMMM yyyy', day),
  subtitle: parts.filter(Boolean).join(PARTS),
});

/**
 * A start at "09:00" with 60 minutes gives "9:00am - 10:00am" and "60 mins". Without a time only
 * the length remains, as the end is shown only after a start.
 */
export function eventHead({ date, time, durationM }: EventForm): EventHead {
  const start = time ? minutesOf(time) : 0;
  const end = durationM ? ` - ${shortTime(start + durationM)}` : '';
  return headOf(date, [time && shortTime(start) + end, `${durationM ?? 0} mins`]);
}
