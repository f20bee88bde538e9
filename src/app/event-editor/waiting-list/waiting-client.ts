import type { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { isUnlimited } from '@core/records/numbers';

/** A row of the waiting list, or of those who couldn't be moved up, as the service sends it. */
export interface SentWaiting {
  readonly id: string;
  readonly list_id?: string;
  readonly name?: string;
  readonly client_id?: string;
  readonly client_name?: string;
  readonly color?: string | null;
}

export interface WaitingClient {
  /** The client's. */
  readonly id: string;
  readonly list_id: string;
  readonly name: string;
  readonly color?: string | null | undefined;
  /** There was a spot, but the service couldn't book it. */
  readonly hasFailed: boolean;
}

export const toWaiting = ({ id, list_id = id, name = '', color }: SentWaiting): WaitingClient => ({
  id,
  list_id,
  name,
  color,
  hasFailed: false,
});

/** Here the row's own id names the entry. */
export const toFailed = ({ id, client_id = id, client_name = '', ...sent }: SentWaiting): WaitingClient => ({
  ...toWaiting({ ...sent, id: client_id, list_id: id, name: client_name }),
  hasFailed: true,
});

/** With the client's picture, where the client is in sight. */
export function withFace(entry: WaitingClient, clients: readonly ClientModel[]) {
  const client = clients.find(({ id }) => id === entry.id);
  const { first = entry.name, last, photo_filename_webpath = '' } = client ?? {};
  return { ...entry, first, last, photo_filename_webpath };
}

/** Positions by entry, counted from 1. */
export const placesOf = (entries: readonly WaitingClient[]): Readonly<Record<string, number>> =>
  Object.fromEntries(entries.map(({ list_id }, at) => [list_id, at + 1]));

/** Asked before somebody gets a spot; a full class grows by it. */
export function bookingQuestion(
  { name }: WaitingClient,
  title: string,
  booked: number,
  spots: number,
): string {
  return booked >= spots && !isUnlimited(spots)
    ? markup`Are you sure you want to increase class 'Max number' value to ${spots + 1} clients and add ${name} to the ${title}?`
    : markup`Are you sure you want to add ${name} to the ${title}?`;
}
