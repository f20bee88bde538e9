import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

interface UnnotifiedClients {
  /** The clients' names, for the question whether to notify them. */
  readonly text: string;
  /** Fields to add to the request to notify them. */
  readonly fields: ServerRecord;
}

/**
 * Finds clients who are affected by a save but not notified by the form: those who lose a spot, and those only booked
 * into later events. The latter only count if clients in the form are notified, or if the events move and the form has no
 * clients. Returns null if nobody is left.
 */
export function unnotifiedClients(
  request: ServerRecord,
  names: { readonly losing: Names; readonly later: Names },
  { isMoved, plural }: { readonly isMoved: boolean; readonly plural: string },
): UnnotifiedClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const losing = Object.fromEntries(Object.entries(names.losing).filter(([id]) => !mailed.includes(id)));
  const isMailed = mailed.length > 0 || (isMoved && idsIn('clients').length === 0);
  const concerned = isMailed || texted.length ? names.later : {};
  const ids = Object.keys({ ...losing, ...concerned });
  if (!ids.length) return null;
  const byMail = Object.keys({ ...losing, ...(isMailed && names.later) });
  const lineOf = (title: string, names: Names) =>
    Object.keys(names).length ? `${title}: <b>${firstOf(Object.values(names)).join(', ')}</b>.<br/>` : '';
  return {
    text: lineOf('Losing a spot', losing) + lineOf(`Booked for future ${plural} only`, concerned),
    fields: {
      ...(byMail.length && { notify_clients: true, notify_clients_ids: [...mailed, ...byMail] }),
      ...(texted.length && { notify_sms_clients_ids: [...texted, ...ids] }),
    },
  };
}
