import { counted } from '../../src/app/core/records/texts.ts';
import { smsCredits } from '../../src/app/messaging/sms-box/sms-length.ts';
import { mail } from '../accounts/outbox.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { PdfDocument } from '../core/pdf-parts.ts';
import { serializeDocument } from '../core/pdf.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { wordsOf } from '../core/words.ts';
import { notificationsOf } from '../settings/notifications.ts';
import { siteShown } from '../settings/web-address.ts';
import { messages } from './message-record.ts';
import type { Message } from './message-record.ts';
import { emailTrainers } from './notify-trainers.ts';
import { acceptsMessages } from './preferences.ts';
import type { Topic } from './preferences.ts';
import { recipientFor } from './reader.ts';
import { nextSmsTime } from './reminder-times.ts';

type NewMessage = Pick<Message, 'type' | 'subject' | 'text'> & Partial<Pick<Message, 'is_read' | 'request'>>;

interface Sending {
  /** For emoji and other special characters, which make a text message more expensive. */
  readonly isUnicode?: boolean;
  /** Clients who have turned off this topic get no email or text message about it. */
  readonly topic?: Topic;
  /** The sender of an email, if not the business. */
  readonly from?: string;
  /** The PDF to attach to an email. */
  readonly attached?: PdfDocument;
  /** For reminders, which clients get once, even if the business changes the time of reminders afterwards. */
  readonly isReminder?: boolean;
  /** For notices that a trainer sends, which leave at once. Automatic ones wait for the hours that the business allows. */
  readonly isByTrainer?: boolean;
  /** For text messages that a trainer typed. They leave at once and unchanged, as the app has shown their cost. */
  readonly isTyped?: boolean;
  /** Drops an SMS notice that would have to wait until this time or longer. */
  readonly until?: string;
}

/** Why a message can't be sent. */
export type Obstacle =
  | 'No email address'
  | 'No mobile number'
  | 'No SMS credits left'
  | 'Have turned off these messages'
  | 'Too late for an SMS'
  | 'Already reminded';

/**
 * Sends a message from the business to a client. This service only writes emails and text messages to its outbox.
 * Returns null if the message can't be sent; `trySend` returns the reason instead. Messages within the app need no
 * email address.
 *
 * Automatic notices count as read.
 */
export function send(
  context: Context,
  client: Stored<Client>,
  message: NewMessage,
  sending?: Sending,
): Stored<Message> | null {
  const sent = trySend(context, client, message, sending);
  return typeof sent === 'string' ? null : sent;
}

export function trySend(
  context: Context,
  client: Stored<Client>,
  { type, subject, text, is_read = 1, request }: NewMessage,
  { isUnicode = false, topic, from, attached, isReminder = false, isByTrainer, isTyped, until }: Sending = {},
): Stored<Message> | Obstacle {
  const contact = type === 'sms' ? 'phone1' : 'email';
  const recipient = recipientFor(context, client, contact);
  if (!recipient[contact] && type !== 'message')
    return type === 'sms' ? 'No mobile number' : 'No email address';
  const date = timeOf(context.now);
  const stored = {
    client_id: client.id,
    from: 'business',
    subject,
    text,
    date,
    is_read,
    isReminder,
    ...(request && { request }),
  } as const;
  if (topic && [client, recipient].some(({ id }) => !acceptsMessages(context, id, type, topic))) {
    // Clients who have turned off these emails still see the message in the app.
    if (type === 'email' && !isReminder) messages(context).add({ ...stored, type: 'message' });
    return 'Have turned off these messages';
  }
  const isSame = (sent: Message) =>
    sent.client_id === client.id && sent.type === type && sent.subject === subject && sent.text === text;
  if (isReminder && messages(context).where(isSame).length > 0) return 'Already reminded';
  const { business_name } = context.business;
  const plainText = wordsOf(text);
  const isTheirs = (other: Client) => other[contact] === recipient[contact];
  const others = context.clients.where((other) => other.id !== client.id && isTheirs(other));
  const member = others.length ? `${fullName(client)}: ` : '';
  if (type === 'sms') {
    const leaves = isTyped || isByTrainer ? date : timeOf(nextSmsTime(context, isReminder));
    if (until && leaves > date && leaves >= until) return 'Too late for an SMS';
    const signed =
      isTyped || plainText.includes(business_name) ? plainText : `${plainText}\n${business_name}`;
    if (!payCredits(context, smsCredits(signed.length, isUnicode))) return 'No SMS credits left';
    mail(context.service, {
      from: String(notificationsOf(context)['sms_sender_id']),
      to: recipient.phone1,
      date: leaves,
      subject: 'SMS',
      text: member + signed,
    });
  } else if (recipient.email) {
    // Many messages already end with the name of the business.
    const signed = plainText.endsWith(business_name) ? plainText : `${plainText}\n\n${business_name}`;
    const mailed = `${signed}\n${siteShown(context)}`.trim();
    const email = { from, to: recipient.email, date, subject: member + subject, text: mailed };
    mail(context.service, { ...email, ...(attached && { attached: serializeDocument(attached) }) });
  }
  return messages(context).add({ ...stored, type });
}

/** The credits that were left when the owner was notified that there are too few, or -1. */
const SMS_WARNING = { left: -1 };

function payCredits(context: Context, cost: number): boolean {
  const { id, sms_credits } = context.business;
  const { left } = context.setting('sms_warning', SMS_WARNING);
  const isNotified = sms_credits <= left;
  if (sms_credits < cost) {
    if (!isNotified) notifyOfCredits(context);
    return false;
  }
  // The business has bought more since.
  if (left >= 0 && !isNotified) context.saveSetting('sms_warning', SMS_WARNING);
  context.accounts.businesses.change(id, { sms_credits: sms_credits - cost });
  return true;
}

function notifyOfCredits(context: Context): void {
  const { id, sms_credits: left } = context.business;
  context.saveSetting('sms_warning', { left });
  emailTrainers(context, [context.accounts.owner(id)], {
    subject: 'You need more SMS credits',
    text: `You have ${counted(left, 'SMS credit')} left. Reminders and other notices can't be sent by SMS until you buy more.`,
    clients: [],
  });
}

/** Adds a message to the business's inbox: one that a client wrote, or a notice of something that they did. */
export const addToInbox = (
  context: Context,
  { subject, text, request }: Pick<Message, 'subject' | 'text'> & Partial<Pick<Message, 'request'>>,
): Stored<Message> =>
  messages(context).add({
    client_id: context.self,
    from: 'client',
    type: 'message',
    subject,
    text,
    date: timeOf(context.now),
    is_read: 0,
    ...(request && { request }),
  });
