import { mail } from '../accounts/outbox.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Trainer } from '../core/people.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isReached, isTold, receiversOf } from '../settings/notifications.ts';
import { readerOf } from './reader.ts';

/** Something that trainers may want to hear of. */
interface News {
  readonly subject: string;
  /** A plain text. */
  readonly text: string;
  /** Whom it is about. */
  readonly clients: readonly string[];
}

/** Tells by mail those trainers whom the business has chosen for this notice. */
export function tellTrainers(context: Context, notice: string, news: News, assigned?: string | null): void {
  mailTrainers(context, receiversOf(context, notice, assigned), news);
}

/** A client asks for a session, or agrees to the time that was suggested for one. */
export function tellOfRequest(context: Context, subject: string, trainerId: string | null): void {
  const owner = context.accounts.owner(context.business.id);
  const asked = context.trainers.find(trainerId);
  const trainer = asked && isReached(asked) ? asked : owner;
  const { client_submits_session_request: to } = clientArea(context);
  const told = to === 'both' ? [owner, trainer] : [to === 'trainer' ? trainer : owner];
  const text = 'You can answer under Messages.';
  mailTrainers(context, told, { subject, text, clients: [context.clientId ?? ''] });
}

export function mailTrainers(
  context: Context,
  trainers: readonly Pick<Trainer, 'email'>[],
  { subject, text, clients }: News,
): void {
  // Some work for several businesses.
  const body = [
    text,
    ...clients.map((id) => contactOf(context, id)),
    '',
    context.business.business_name,
  ].join('\n');
  for (const to of new Set(trainers.map(({ email }) => email).filter(Boolean)))
    mail(context.service, { to, date: timeOf(context.now), subject, text: body });
}

/** A client's name, with what else the business wants to have in its mails. */
function contactOf(context: Context, id: string): string {
  const client = context.clients.get(id);
  return [
    fullName(client),
    isTold(context, 'email_include_clients_email') && readerOf(context, client, 'email').email,
    isTold(context, 'email_include_clients_number') && readerOf(context, client, 'phone1').phone1,
  ]
    .filter(Boolean)
    .join(', ');
}
