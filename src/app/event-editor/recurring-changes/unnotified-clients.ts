import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

interface AffectedClients {
  /** The ids of all clients who were already booked for this event. */
  readonly booked: readonly string[];
  /** Those with an email address, unless the event is cancelled or over. The user may have removed some of them. */
  readonly here: Names;
  /** Clients who lose their spot in this or a later event. */
  readonly losing: Names;
  /** Clients who are booked on days that the save adds. */
  readonly onNewDays: Names;
  /** Clients only booked into later events. */
  readonly later: Names;
}

interface UnnotifiedClients {
  /** The clients' names, for the question whether to notify them. */
  readonly text: string;
  /** Fields to add to the request to notify them. */
  readonly fields: ServerRecord;
}

export const withoutClients = (names: Names, ids: readonly string[]): Names =>
  Object.fromEntries(Object.entries(names).filter(([id]) => !ids.includes(id)));

/**
 * Finds clients who are affected by a save but not ticked in the form. Those with other days always count. The others only
 * count if a booked client is ticked, or if the events move and no booked client is. Ticking a new client doesn't matter,
 * as that only sends them their booking. Returns null if nobody is left.
 */
export function unnotifiedClients(
  request: ServerRecord,
  names: AffectedClients,
  { isMoved, mode, plural }: { readonly isMoved: boolean; readonly mode: string; readonly plural: string },
): UnnotifiedClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const ticked = [...mailed, ...texted];
  const hasBooked = (ids: readonly string[]) => ids.some((id) => names.booked.includes(id));
  const isMovedSilently = isMoved && !hasBooked(ticked);
  const isMailed = hasBooked(mailed) || isMovedSilently;
  const isTexted = hasBooked(texted);
  // Each client is named once. Those who change to other days don't lose their spot.
  const onNewDays = withoutClients(names.onNewDays, ticked);
  const removed = isMovedSilently ? withoutClients(names.here, idsIn('clients')) : {};
  const losing = withoutClients({ ...names.losing, ...removed }, [...ticked, ...Object.keys(onNewDays)]);
  const changed = { ...onNewDays, ...losing };
  const named = [...ticked, ...Object.keys(changed)];
  const here = isMovedSilently ? withoutClients(names.here, named) : {};
  const later = isMailed || isTexted ? withoutClients(names.later, named) : {};
  const ids = Object.keys({ ...changed, ...here, ...later });
  if (!ids.length) return null;
  const byMail = isMailed ? ids : Object.keys(changed);
  const lineOf = (title: string, names: Names) =>
    Object.keys(names).length ? `${title}: <b>${firstOf(Object.values(names)).join(', ')}</b>.<br/>` : '';
  return {
    text: [
      lineOf('Losing a spot', losing),
      lineOf('Booked for new days', onNewDays),
      lineOf(`Booked for this ${mode}`, here),
      lineOf(`Booked for future ${plural} only`, later),
    ].join(''),
    fields: {
      ...(byMail.length && { notify_clients: true, notify_clients_ids: [...mailed, ...byMail] }),
      ...(isTexted && { notify_sms_clients_ids: [...texted, ...ids] }),
    },
  };
}
