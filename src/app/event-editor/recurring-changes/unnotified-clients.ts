import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';
import type { SeriesChanges } from './series-changes';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

/** The clients affected by a save. One client can be in several groups. */
interface AffectedClients {
  /** The ids of all clients who were already booked for this event. */
  readonly booked: readonly string[];
  /** Clients of this event, even if the user has removed them. */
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

  const titles = {
    losing: 'Losing a spot',
    onNewDays: 'Booked for new days',
    here: `Booked for this ${mode}`,
    later: `Booked for future ${plural} only`,
  };
  const { losing, onNewDays, here, later } = affected;
  /** The title under which a client is named. Undefined if they are notified anyway, or needn't be. */
  const groupOf = (id: string): keyof typeof titles | undefined => {
    if (mailed.includes(id) || texted.includes(id)) return undefined;
    const isIn = (group: Names) => Object.hasOwn(group, id);
    // Clients who change to other days don't lose their spot.
    if (isIn(onNewDays)) return 'onNewDays';
    if (isIn(losing)) return 'losing';
    if (isIn(here) && isMoved && !isAnyTicked) return idsIn('clients').includes(id) ? 'here' : 'losing';
    return isIn(later) && (isMoved || isAnyTicked) ? 'later' : undefined;
  };
  const clients = Object.entries({ ...later, ...here, ...losing, ...onNewDays })
    .map(([id, name]) => ({ id, name, group: groupOf(id) }))
    .filter(({ group }) => group);
  if (!clients.length) return null;

  const lines = Object.entries(titles).map(([group, title]) => {
    const names = clients.filter((client) => client.group === group).map(({ name }) => name);
    return names.length ? `${title}: <b>${firstOf(names).join(', ')}</b>.<br/>` : '';
  });
  const idsOf = (group: typeof clients) => group.map(({ id }) => id);
  // If the others only get a text message, so do clients who keep their days.
  const byMail = idsOf(clients.filter(({ group }) => group !== 'later' || isMailed || !isTexted));
  return {
    text: lines.join(''),
    fields: {
      ...(byMail.length && { notify_clients: true, notify_clients_ids: [...mailed, ...byMail] }),
      ...(isTexted && { notify_sms_clients_ids: [...texted, ...idsOf(clients)] }),
    },
  };
}
