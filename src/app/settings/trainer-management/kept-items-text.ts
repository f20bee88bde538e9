import { counted } from '@core/records/texts';

const NOTHING = { clients: 0, bookings: 0, unreconciled: 0 };

/** Says which bookings and clients a deactivated trainer keeps. Empty if there are none. */
export function keptItemsText({ clients, bookings } = NOTHING): string {
  if (!clients && !bookings) return '';
  const theirs = [bookings && counted(bookings, 'upcoming booking'), clients && counted(clients, 'client')];
  return `They will keep <b>${theirs.filter(Boolean).join(' and ')}</b> until you choose another trainer.`;
}

/** Reminds the user of work that the trainer leaves to others. */
export const unreconciledText = ({ unreconciled } = NOTHING): string =>
  unreconciled ? `Still to be reconciled: <b>${counted(unreconciled, 'past booking')}</b>.` : '';
