import type { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { isUnlimited } from '@core/records/numbers';

/** A client on the waiting list, or one who couldn't be moved up, as the service sends it. */
export interface SentWaiting {
  readonly id: string;
  readonly list_id?: string;
  readonly name?: string;
  readonly client_id?: string;
  readonly client_name?: string;
  readonly color?: string | null;
}

export interface WaitingClient {
  /** The client's id. */
  readonly id: string;
  readonly list_id: string;
  readonly name: string;
  readonly color?: string | null | undefined;
  /** There was a free spot, but the client couldn't be booked. */
  readonly hasFailed: boolean;
}

export const toWaiting = ({ id, list_id = id, name = '', color }: SentWaiting): WaitingClient => ({
  id,
  list_id,
  name,
  color,
  hasFailed: false,
});

/** For clients who couldn't be moved up, `id` is the entry, not the client. */
export const toFailed = ({ id, client_id = id, client_name = '', ...sent }: SentWaiting): WaitingClient => ({
  ...toWaiting({ ...sent, id: client_id, list_id: id, name: client_name }),
  hasFailed: true,
});

/** Adds the client's name and photo, if the user can see the client. */
export function withPhoto(entry: WaitingClient, clients: readonly ClientModel[]) {
  const client = clients.find(({ id }) => id === entry.id);
  const { first = entry.name, last, photo_filename_webpath = '' } = client ?? {};
  return { ...entry, first, last, photo_filename_webpath };
}

/** Positions by entry id, starting at 1. */
export const positionsOf = (entries: readonly WaitingClient[]): Readonly<Record<string, number>> =>
  Object.fromEntries(entries.map(({ list_id }, index) => [list_id, index + 1]));

/** The question before booking a client. If the class is full, its size will be increased. */
export function bookingQuestion(
  { name }: WaitingClient,
  title: string,
  booked: number,
  spots: number,
): string {
  return booked >= spots && !isUnlimited(spots)
    ? markup`Are you sure you want to increase class 'Max number' value to ${booked + 1} clients and add ${name} to the ${title}?`
    : markup`Are you sure you want to add ${name} to the ${title}?`;
}
