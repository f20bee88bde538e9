/*
 * Builds the HTML line that names the bookings and clients a deactivated trainer still has.
 */
import type { TrainerModel } from '@core/people/trainer.model';
import { counted } from '@core/records/texts';

/** What stays with a trainer who is deactivated; "" when nothing does. */
export function chargeText(
  { clients, bookings }: TrainerModel['charge'] = { clients: 0, bookings: 0 },
): string {
  if (!clients && !bookings) return '';
  const theirs = [bookings && counted(bookings, 'coming booking'), clients && counted(clients, 'client')];
  // The verb follows the sum: 1 client and 0 bookings make 1, so "stays"; 2 and 9 make 11, so
  // "stay".
  const verb = clients + bookings === 1 ? 'stays' : 'stay';
  return `<br/><b>${theirs.filter(Boolean).join(' and ')}</b> ${verb} theirs until you choose somebody else.`;
}
