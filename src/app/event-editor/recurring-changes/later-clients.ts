import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';
import type { SeriesChanges } from './series-changes';

interface LaterClients {
  readonly names: string;
  /** What the request gets when they are told too. */
  readonly told: ServerRecord;
}

/**
 * Who comes only to later events of a series, and so doesn't stand in the form, has to know of a change like the others: when
 * those are told, or when there are no others and the events are moved. Null when nobody is to be asked about.
 */
export function laterClients(
  request: ServerRecord,
  { later_clients }: SeriesChanges,
  isMoved: boolean,
): LaterClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const isMailed = mailed.length > 0 || (isMoved && idsIn('clients').length === 0);
  const ids = Object.keys(later_clients ?? {});
  if (!ids.length || !(isMailed || texted.length)) return null;
  return {
    names: firstOf(Object.values(later_clients ?? {})).join(', '),
    told: {
      ...(isMailed && { notify_clients: true, notify_clients_ids: [...mailed, ...ids] }),
      ...(texted.length && { notify_sms_clients_ids: [...texted, ...ids] }),
    },
  };
}
