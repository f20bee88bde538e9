import { format, parse, subDays } from 'date-fns';
import { refuse } from './refusal.ts';
import { text } from './values.ts';

/** Days and times travel in local time, never with a zone. */
export const dayOf = (date: Date) => format(date, 'yyyy-MM-dd');
export const timeOf = (date: Date) => format(date, 'yyyy-MM-dd HH:mm:ss');
/** Where the phone is, it may still be yesterday: what is today there can't be refused as past. */
export const earliestToday = (now: Date) => dayOf(subDays(now, 1));
export const secondsOf = (date: Date) => Math.floor(date.getTime() / 1000);

/** Reads "yyyy-MM-dd" and "yyyy-MM-dd HH:mm:ss" as local time. */
export function dateOf(text: string): Date {
  return parse(text.length > 10 ? text : `${text} 00:00:00`, 'yyyy-MM-dd HH:mm:ss', new Date(0));
}

export const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value) && !Number.isNaN(dateOf(value).getTime());

/** A day, with or without a time, as a request names it; "" for none. */
export function dayAsked(value: unknown): string {
  const day = text(value);
  if (day && !isDay(day.slice(0, 10))) throw refuse('Please check the date.');
  return day;
}
