import { DAY_PATTERN, format } from '@core/records/days';
import type { EventForm } from './event-form';

/** What the header of the page says: the day, and below it time and length. */
export interface EventHead {
  readonly title: string;
  readonly subtitle: string;
}

const DAY = 24 * 60;
const PARTS = ' &nbsp;|&nbsp; ';

/** Minutes since midnight. Clock times are reckoned with as numbers: as dates they would jump when the clocks change. */
export const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

function clockOf(minutes: number) {
  const [hour, minute] = [Math.floor((minutes % DAY) / 60), minutes % 60];
  return { hour: hour % 12 || 12, minute: String(minute).padStart(2, '0'), half: hour < 12 ? 'am' : 'pm' };
}

/** "9:05am" */
export function clockText(minutes: number): string {
  const { hour, minute, half } = clockOf(minutes);
  return `${hour}:${minute}${half}`;
}

/** "09:05 AM" */
export function longClockText(minutes: number): string {
  const { hour, minute, half } = clockOf(minutes);
  return `${String(hour).padStart(2, '0')}:${minute} ${half.toUpperCase()}`;
}

const dayText = (day: string): string => format('EEEE, dd MMMM yyyy', day, DAY_PATTERN);

export const headOf = (day: string, parts: readonly string[]): EventHead => ({
  title: dayText(day),
  subtitle: parts.filter(Boolean).join(PARTS),
});

export function eventHead({ date, time, durationM }: EventForm): EventHead {
  const start = time ? minutesOf(time) : 0;
  const end = durationM ? ` - ${clockText(start + durationM)}` : '';
  return headOf(date, [time && clockText(start) + end, `${durationM ?? 0} mins`]);
}
