import type { ServerRecord } from '@core/data/reply';
import { firstOf } from '@core/records/texts';

/** Names by client id, as markup. */
type Names = Readonly<Record<string, string>>;

interface UntoldClients {
  /** The lines of the question that say whom it is about. */
  readonly text: string;
  /** What the request gets if they are to be notified too. */
  readonly told: ServerRecord;
}

/**
 * The clients of a series who aren't in the form's list, but have to know of a save. Those who lose their place always do.
 * Those who come only to later events do if the others are notified, or if there are no others and the events move.
 * Null if there is nobody to ask about.
 */
export function untoldClients(
  request: ServerRecord,
  { leaving, later }: { readonly leaving: Names; readonly later: Names },
  { isMoved, plural }: { readonly isMoved: boolean; readonly plural: string },
): UntoldClients | null {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  const [mailed, texted] = [idsIn('notify_clients_ids'), idsIn('notify_sms_clients_ids')];
  const isMailed = mailed.length > 0 || (isMoved && idsIn('clients').length === 0);
  const concerned = isMailed || texted.length ? later : {};
  const ids = Object.keys({ ...leaving, ...concerned });
  if (!ids.length) return null;
  const byMail = Object.keys({ ...leaving, ...(isMailed && later) });
  const lineOf = (title: string, names: Names) =>
    Object.keys(names).length ? `${title}: <b>${firstOf(Object.values(names)).join(', ')}</b>.<br/>` : '';
  return {
    text: lineOf('No longer booked', leaving) + lineOf(`Booked only for future ${plural}`, concerned),
    told: {
      ...(byMail.length && { notify_clients: true, notify_clients_ids: [...mailed, ...byMail] }),
      ...(texted.length && { notify_sms_clients_ids: [...texted, ...ids] }),
    },
  };
}
