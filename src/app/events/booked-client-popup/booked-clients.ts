import { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import type { EventModel } from '../event.model';

/** A client booked into an event, with a possible refund. */
export interface BookedClient {
  readonly client_id: string;
  /** "checkbox" if a refund is possible. */
  readonly type?: string | null;
  readonly message?: string | null;
}

/** A client removed from the event, as shown in the dialog. Header and message are markup. */
export interface RemovedClient {
  readonly header: string;
  readonly clientId: string;
  readonly type?: string | null;
  readonly message: string;
}

export const removedRows = (
  ids: readonly string[],
  booked: Readonly<Record<string, BookedClient>>,
  { event_clients }: Pick<EventModel, 'event_clients'>,
): readonly RemovedClient[] =>
  ids.map((id) => {
    const { client_id = id, type, message } = booked[id] ?? {};
    const { shownName } = new ClientModel(
      event_clients.find((client) => client.client_id === id)?.client_info,
    );
    const header = markup`<br/><b>${shownName}</b>`;
    return { header, clientId: client_id, type, message: message ?? '' };
  });
