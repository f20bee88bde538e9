import { format } from '@core/records/days';

/** Warns before a second purchase that the first one may still be paid. */
export const declinedNote = (retryOn: string): string =>
  `Its payment was declined, and will be tried again on <b>${format('d MMMM yyyy', retryOn)}</b> if it is still owed.`;
