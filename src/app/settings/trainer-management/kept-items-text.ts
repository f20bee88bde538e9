import type { TrainerModel } from '@core/people/trainer.model';
import { counted } from '@core/records/texts';

/** Says which bookings and clients a deactivated trainer keeps. Empty if there are none. */
export function keptItemsText(
  { clients, bookings }: TrainerModel['charge'] = { clients: 0, bookings: 0 },
): string {
  if (!clients && !bookings) return '';
  const theirs = [bookings && counted(bookings, 'upcoming booking'), clients && counted(clients, 'client')];
  return `<br/>They will keep <b>${theirs.filter(Boolean).join(' and ')}</b> until you choose another trainer.`;
}
