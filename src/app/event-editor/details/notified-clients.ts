import type { ClientModel } from '@core/people/client.model';
import { hasMail, hasPhone } from '@core/people/reach';
import type { ServerRecord } from '@core/data/reply';
import { DATE_TIME_PATTERN, format, toDateTime } from '@core/records/days';
import { type EventClientModel, noticeText } from '@app/events/event.model';
import type { EventForm } from '../event/event-form';

/** The selected clients, by how they can be notified. */
export interface ReachableClients {
  readonly byMail: readonly ClientModel[];
  readonly byPhone: readonly ClientModel[];
  /** Comma-separated names. */
  readonly withoutMail: string;
  readonly withoutPhone: string;
  /** The reason if no client can be notified, or "". */
  readonly disableNotifyMessage: string;
}

export function notifiableClients(ids: readonly string[], clients: readonly ClientModel[]): ReachableClients {
  const chosen = ids.flatMap((id) => clients.find((client) => client.id === id) ?? []);
  const own = chosen.filter(({ disabled }) => !disabled);
  const namesOf = (list: readonly ClientModel[]) => list.map(({ shownName }) => shownName).join(', ');
  const [byMail, byPhone] = [chosen.filter(hasMail), chosen.filter(hasPhone)];
  return {
    byMail,
    byPhone,
    withoutMail: namesOf(own.filter((client) => !hasMail(client))),
    withoutPhone: namesOf(own.filter((client) => !hasPhone(client))),
    disableNotifyMessage:
      byMail.length || byPhone.length
        ? ''
        : 'There are selected clients without addresses & mobile phone numbers',
  };
}

/** Switches notifications off if no client can be reached. Clients added while SMS is on are ticked by default. */
export function withNotifiedClients(form: EventForm, clients: readonly ClientModel[]): EventForm {
  const { byPhone, disableNotifyMessage } = notifiableClients(form.clientSelected, clients);
  if (disableNotifyMessage) return { ...form, notify_clients: false, notify_clients_sms: false };
  if (!form.notify_clients_sms) return form;
  const added = byPhone.filter(({ id }) => !Object.hasOwn(form.texted, id)).map(({ id }) => [id, true]);
  return { ...form, texted: { ...form.texted, ...(Object.fromEntries(added) as EventForm['texted']) } };
}

/** When the client was last emailed about this booking, or "". */
export function mailedText(booked: readonly EventClientModel[], id: string): string {
  const sent = booked.find(({ client_id }) => client_id === id)?.['client_sent_book_email'];
  if (!sent) return '';
  return `(mailed at ${format('dd MMM yyyy, h:mm aa', String(sent), DATE_TIME_PATTERN) || String(sent)})`;
}

/** The clients notified of a save, by email or SMS. */
export function notifiedClientIds(request: ServerRecord): readonly string[] {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  return [...idsIn('notify_clients_ids'), ...idsIn('notify_sms_clients_ids')];
}

/**
 * Whether clients have to come at another time or place, or to another trainer. They aren't told of the duration. A new
 * schedule only adds and removes other days.
 */
export const isMovedForClients = (form: EventForm, stored: EventForm): boolean =>
  (['date', 'time', 'location_id', 'trainer_id'] as const).some((name) => form[name] !== stored[name]);

/** Whether the event, as saved, is in the future. */
export const isUpcoming = (request: ServerRecord): boolean =>
  `${request['date']} ${request['time']}` > toDateTime();

/**
 * Says how many clients were notified of a save, or that nobody was, as they may otherwise come at the old time. Returns ""
 * for past events and those without clients. `leaving` has the removed clients who were notified before the save. The
 * service notifies a waiting list itself.
 */
export function notifiedText(
  request: ServerRecord,
  leaving: readonly string[] = [],
  hasWaitingList = false,
): string {
  const [clients, seen] = [request['clients'] ?? [], request['clients_seen'] ?? []] as (readonly string[])[];
  const gone = leaving.filter((id) => !clients.includes(id));
  // Include clients who were just removed, as they still expect to attend. Those added again were told not to.
  const isExpected = clients.length + seen.length > 0 && isUpcoming(request);
  return noticeText(
    [...gone, ...notifiedClientIds(request)],
    isExpected,
    hasWaitingList || leaving.length > 0,
  );
}
