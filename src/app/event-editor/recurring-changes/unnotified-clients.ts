import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

interface AffectedClients {
  /** Clients who were already booked for this event. */
  readonly booked: readonly string[];
  /** Those of them with an email address. */
  readonly here: Names;
  readonly losing: Names;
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

const without = (names: Names, ids: readonly string[]): Names =>
  Object.fromEntries(Object.entries(names).filter(([id]) => !ids.includes(id)));

/**
 * Finds clients who are affected by a save but not notified by the form: those who lose a spot or are booked for new days,
 * and everybody if the events move and nobody hears of it. Those only booked into later events also count if a client who
 * was already booked is notified: one who is added only hears of the new booking. Returns null if nobody is left.
 */
export function unnotifiedClients(
  request: ServerRecord,
  names: AffectedClients,
  { isMoved, mode, plural }: { readonly isMoved: boolean; readonly mode: string; readonly plural: string },
): UnnotifiedClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const tellsOfChange = (ids: readonly string[]) => ids.some((id) => names.booked.includes(id));
  const isMovedSilently = isMoved && !tellsOfChange([...mailed, ...texted]);
  const isMailed = tellsOfChange(mailed) || isMovedSilently;
  const isTexted = tellsOfChange(texted);
  // Each client is named once. Those who change to other days don't lose their spot.
  const onNewDays = without(names.onNewDays, mailed);
  const losing = without(names.losing, [...mailed, ...Object.keys(onNewDays)]);
  const changed = { ...onNewDays, ...losing };
  const here = isMovedSilently ? without(names.here, Object.keys(changed)) : {};
  const later = isMailed || isTexted ? without(names.later, Object.keys(changed)) : {};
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
