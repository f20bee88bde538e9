import type { ClientModel } from '@core/people/client.model';
import { hasMail, hasPhone } from '@core/people/reach';
import type { ServerRecord } from '@core/data/reply';
import { DATE_TIME_PATTERN, format, toDateTime } from '@core/records/days';
import { counted } from '@core/records/texts';
import { type EventClientModel, NOBODY_TOLD } from '@app/events/event.model';
import type { EventForm } from '../event/event-form';

/** The chosen clients, as far as they can be told of their booking. */
export interface ToldClients {
  readonly byMail: readonly ClientModel[];
  readonly byPhone: readonly ClientModel[];
  /** Names, joined. */
  readonly withoutMail: string;
  readonly withoutPhone: string;
  /** Why nobody can be told; "" when somebody can. */
  readonly disableNotifyMessage: string;
}

export function notifiableClients(ids: readonly string[], clients: readonly ClientModel[]): ToldClients {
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

/** For a new booking's first client. What the trainer has turned on by then stays on. */
export const withUsual = (
  form: EventForm,
  usual: { readonly email: boolean; readonly sms: boolean },
): EventForm => ({
  ...form,
  notify_clients: form.notify_clients || usual.email,
  notify_clients_sms: form.notify_clients_sms || usual.sms,
});

/** Where nobody can be told, nothing is sent. Who joins while SMS are on gets one, unless that was decided otherwise. */
export function withNotifiedClients(form: EventForm, clients: readonly ClientModel[]): EventForm {
  const { byPhone, disableNotifyMessage } = notifiableClients(form.clientSelected, clients);
  if (disableNotifyMessage) return { ...form, notify_clients: false, notify_clients_sms: false };
  if (!form.notify_clients_sms) return form;
  const joined = byPhone.filter(({ id }) => !Object.hasOwn(form.texted, id)).map(({ id }) => [id, true]);
  return { ...form, texted: { ...form.texted, ...(Object.fromEntries(joined) as EventForm['texted']) } };
}

/** When the client was last mailed about this booking; "" for never. */
export function mailedText(booked: readonly EventClientModel[], id: string): string {
  const sent = booked.find(({ client_id }) => client_id === id)?.['client_sent_book_email'];
  if (!sent) return '';
  return `(mailed at ${format('dd MMM yyyy, h:mm aa', String(sent), DATE_TIME_PATTERN) || String(sent)})`;
}

/** Who hears of a save, by e-mail or by SMS. */
export function notifiedClientIds(request: ServerRecord): readonly string[] {
  const idsIn = (name: string) => (request[name] ?? []) as readonly string[];
  return [...idsIn('notify_clients_ids'), ...idsIn('notify_sms_clients_ids')];
}

/**
 * Whether a save tells anybody: who doesn't hear of another time comes at the old one. Nothing where nobody is awaited any more.
 * `leaving` are those who were taken off and told before.
 */
export function toldText(request: ServerRecord, leaving: readonly string[] = []): string {
  const told = new Set([...leaving, ...notifiedClientIds(request)]);
  if (told.size) return `${counted(told.size, 'client')} notified.`;
  // Those who have just lost their place still count on it.
  const clients = [request['clients'], request['clients_seen']].flatMap(
    (ids) => (ids ?? []) as readonly string[],
  );
  const isAwaited = clients.length > 0 && `${request['date']} ${request['time']}` > toDateTime();
  return isAwaited ? NOBODY_TOLD : '';
}
