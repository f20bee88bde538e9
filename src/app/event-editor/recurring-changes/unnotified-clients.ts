import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';
import type { SeriesChanges } from './series-changes';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

/** The clients affected by a save. Those ticked in the form are never named in the question, as they are notified anyway. */
interface AffectedClients {
  /** The ids of all clients who were already booked for this event. */
  readonly booked: readonly string[];
  /** Clients who lose their spot in this or a later event. Always named. */
  readonly losing: Names;
  /** Clients who are booked on days that the save adds. Always named. */
  readonly onNewDays: Names;
  /** Clients of this event, even if the user has removed them. Named if it moves and no booked client is ticked. */
  readonly here: Names;
  /** Clients only booked into later events. Named if this event moves or a booked client is ticked. */
  readonly later: Names;
}

interface UnnotifiedClients {
  /** The clients' names, for the question whether to notify them. */
  readonly text: string;
  /** Fields to add to the request to notify them. */
  readonly fields: ServerRecord;
}

const withoutClients = (names: Names, ids: readonly string[]): Names =>
  Object.fromEntries(Object.entries(names).filter(([id]) => !ids.includes(id)));

/** The clients of later events. If those get the clients of this event instead, they lose their spots. */
export function affectedLater(
  changes: SeriesChanges,
  isReplaced: boolean,
): Omit<AffectedClients, 'booked' | 'here'> {
  const [losing, later] = [changes.losing_clients ?? {}, changes.later_clients ?? {}];
  if (isReplaced) return { losing: { ...losing, ...later }, onNewDays: {}, later: {} };
  return {
    losing,
    onNewDays: changes.new_day_clients ?? {},
    later: withoutClients(later, changes.staying_clients ?? []),
  };
}

/** Finds the clients whom nobody has decided to notify yet. Returns null if there are none. */
export function unnotifiedClients(
  request: ServerRecord,
  affected: AffectedClients,
  { isMoved, mode, plural }: { readonly isMoved: boolean; readonly mode: string; readonly plural: string },
): UnnotifiedClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const hasBooked = (ids: readonly string[]) => ids.some((id) => affected.booked.includes(id));
  const [isMailed, isTexted] = [hasBooked(mailed), hasBooked(texted)];
  // Ticking a new client doesn't matter, as that only sends them their booking.
  const isAnyTicked = isMailed || isTexted;
  const unnamed = (names: Names, ...others: readonly Names[]) =>
    withoutClients(names, [...mailed, ...texted, ...others.flatMap((other) => Object.keys(other))]);

  // Each client is named once. Those who change to other days don't lose their spot.
  const onNewDays = unnamed(affected.onNewDays);
  const own = isMoved && !isAnyTicked ? affected.here : {};
  const losing = unnamed({ ...withoutClients(own, idsIn('clients')), ...affected.losing }, onNewDays);
  const here = unnamed(own, onNewDays, losing);
  const later = isMoved || isAnyTicked ? unnamed(affected.later, onNewDays, losing) : {};
  const ids = Object.keys({ ...onNewDays, ...losing, ...here, ...later });
  if (!ids.length) return null;
  // If the others only get a text message, so do clients who keep their days.
  const byMail = isTexted && !isMailed ? Object.keys({ ...onNewDays, ...losing }) : ids;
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
