import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** So many bookings are named. */
const NAMED = 6;

/** What is said of the bookings to come before the package or membership is cancelled with which they were made. */
export function staying(booked: readonly string[] = []): string {
  return booked.length ? `<br/><br/>${listed('What is booked with it stays booked:', booked)}` : '';
}

export const listed = (heading: string, booked: readonly string[]): string =>
  [heading, ...firstOf(booked, NAMED).map((line) => markup`${line}`)].join('<br/>');
