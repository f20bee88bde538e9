import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import { counted, firstOf } from '@core/records/texts';

/** How many bookings are listed. */
const NAMED = 6;

const UNPAID = 'These bookings stay, but have to be paid for in another way:';

const noteUnder =
  (heading: string) =>
  (booked: readonly string[] = []): string =>
    booked.length ? `<br/><br/>${bookingLines(heading, booked)}` : '';

/** Lists upcoming bookings before the package that they were made with is cancelled. */
export const keptBookingsNote = noteUnder('It has already paid for these bookings:');

/** Lists upcoming bookings before the membership that would have paid for them is cancelled. */
export const unpaidBookingsNote = noteUnder(UNPAID);

/** Says what deleting a package or membership means for its payments and upcoming bookings. */
export const deletionNote = (booked: readonly string[] = []): string =>
  "<br/>Payments for it won't be refunded. They stay in the client's balance." +
  (booked.length
    ? `<br/>${counted(booked.length, 'upcoming booking')} will have to be paid for in another way.`
    : '');

const bookingLines = (heading: string, booked: readonly string[]): string =>
  [heading, ...firstOf(booked, NAMED).map((line) => markup`${line}`)].join('<br/>');

/** Returns a `questionIn` that asks about upcoming bookings which the package or membership would no longer pay for. */
export const unpaidQuestion =
  (header: string, yes: string) =>
  ({ booked }: ServerRecord): WriteQuestion | null =>
    booked
      ? {
          header,
          message: bookingLines(UNPAID, booked as readonly string[]),
          yes,
          no: 'Go back',
          yesFields: { ask_booked: 0 },
        }
      : null;
