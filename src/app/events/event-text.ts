import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { markup } from '@core/records/markup';
import { counted } from '@core/records/texts';
import { keepDatesWhole } from '@core/records/whole-dates';
import type { EventModel } from './event.model';

/** Says which event a question is about: its name, day and time, and the client if needed (markup). */
export function eventText(name: string, { date }: EventModel, forClientText = ''): string {
  const when = format('EEE d MMMM, h:mm a', date, DATE_TIME_PATTERN);
  return keepDatesWhole(markup`<b>${name}</b>, ${[when, forClientText].filter(Boolean).join(', ')}`);
}

/** How many clients a question about the whole event concerns, or "" for a single one. */
export const clientCount = ({ event_clients }: EventModel): string =>
  event_clients.length > 1 ? counted(event_clients.length, 'client') : '';
