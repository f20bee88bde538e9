import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import { counted, firstOf } from '@core/records/texts';

/** So many bookings are named. */
const NAMED = 6;

/** What is said of the bookings to come before the package or membership is cancelled with which they were made. */
export function keptBookingsNote(booked: readonly string[] = []): string {
  return booked.length ? `<br/><br/>${listed('What is booked with it stays booked:', booked)}` : '';
}

/** The same before it is deleted: then they cost their price. */
export const unpaid = (booked: readonly string[] = []): string =>
  booked.length ? `<br/>It then no longer pays for ${counted(booked.length, 'coming booking')}.` : '';

const listed = (heading: string, booked: readonly string[]): string =>
  [heading, ...firstOf(booked, NAMED).map((line) => markup`${line}`)].join('<br/>');

/** Returns a `questionIn` that asks about coming bookings which the membership would no longer pay for. */
export const unpaidQuestion =
  (header: string, yes: string) =>
  ({ booked }: ServerRecord): WriteQuestion | null =>
    booked
      ? {
          header,
          message: listed("Stays booked, but isn't paid by the membership:", booked as readonly string[]),
          yes,
          no: 'Cancel',
          yesFields: { ask_booked: 0 },
        }
      : null;
