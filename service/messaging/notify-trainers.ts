import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { mail } from '../accounts/outbox.ts';
import { isVisible } from '../core/access.ts';
import { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Trainer } from '../core/people.ts';
import { wordsOf } from '../core/words.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { canBeEmailed, isNotificationOn, trainersToNotify } from '../settings/notifications.ts';
import type { Message } from './message-record.ts';
import { recipientFor } from './reader.ts';

/** A notice to trainers. */
interface News {
  readonly subject: string;
  /** Plain text. */
  readonly text: string;
  /** Ids of the clients that the notice is about. */
  readonly clients: readonly string[];
}

/** Emails the trainers that the business has chosen for this notice. */
export function notifyTrainers(context: Context, notice: string, news: News, assigned?: string | null): void {
  emailTrainers(context, trainersToNotify(context, notice, assigned), news);
}

/**
 * Emails a client's message to the trainer, the owner or both, as the business has chosen for session requests. Other
 * messages, such as "I'm ill", always go to the trainer too. The owner gets those that the trainer can't open.
 */
export function notifyOfMessage(
  context: Context,
  { subject, text: written }: Pick<Message, 'subject' | 'text'>,
  trainerId: string | null,
  isRequest: boolean,
): void {
  const owner = context.accounts.owner(context.business.id);
  const own = context.trainers.find(trainerId);
  const trainer = own && canBeEmailed(own) && canOpen(context, own.id) ? own : owner;
  const { client_submits_session_request: to } = clientArea(context);
  const isForTrainer = to !== 'owner' || !isRequest;
  const recipients = [...(to === 'trainer' ? [] : [owner]), ...(isForTrainer ? [trainer] : [])];
  const text = [wordsOf(written), 'You can reply in Messaging.'].filter(Boolean).join('\n\n');
  emailTrainers(context, recipients, { subject, text, clients: [context.self] });
}

/** Whether a trainer can open the messages of the signed-in client. */
function canOpen(context: Context, trainerId: string): boolean {
  const theirs = Context.as(context.service, context.account(trainerId, 'staff'));
  return (
    theirs.allowed(TrainerConstants.MESSAGING_PERMISSION) &&
    isVisible(theirs, context.clients.get(context.self))
  );
}

export function emailTrainers(
  context: Context,
  trainers: readonly Pick<Trainer, 'email'>[],
  { subject, text, clients }: News,
): void {
  // Some trainers work for several businesses, so the email names this one.
  const body = [
    text,
    ...clients.map((id) => contactOf(context, id)),
    '',
    context.business.business_name,
  ].join('\n');
  for (const to of new Set(trainers.map(({ email }) => email).filter(Boolean)))
    mail(context.service, { to, date: timeOf(context.now), subject, text: body });
}

/** A client's name, with the contact details that the business has chosen to include. */
function contactOf(context: Context, id: string): string {
  const client = context.clients.get(id);
  return [
    fullName(client),
    isNotificationOn(context, 'email_include_clients_email') && recipientFor(context, client, 'email').email,
    isNotificationOn(context, 'email_include_clients_number') &&
      recipientFor(context, client, 'phone1').phone1,
  ]
    .filter(Boolean)
    .join(', ');
}
