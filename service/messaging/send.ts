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
  sending: Sending = {},
): Stored<Message> | Obstacle {
  const { topic, isReminder = false } = sending;
  const contact = type === 'sms' ? 'phone1' : 'email';
  const recipient = recipientFor(context, client, contact);
  if (type === 'sms' && !recipient.phone1) return 'No mobile number';
  if (type === 'email' && !recipient.email) return 'No email address';
  const stored = {
    client_id: client.id,
    from: 'business',
    subject,
    text,
    date: timeOf(context.now),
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

  const to = recipient[contact];
  // Relatives may share an address or number.
  const isShared =
    context.clients.where((other) => other.id !== client.id && other[contact] === to).length > 0;
  const prefix = isShared ? `${fullName(client)}: ` : '';
  if (type === 'sms') {
    const obstacle = sendSms(context, to, prefix, wordsOf(text), sending);
    if (obstacle) return obstacle;
  } else if (to) {
    sendEmail(context, to, prefix + subject, wordsOf(text), sending);
  }
  return messages(context).add({ ...stored, type });
}

function sendSms(
  context: Context,
  to: string,
  prefix: string,
  text: string,
  { isUnicode = false, isReminder = false, isByTrainer, isTyped, until }: Sending,
): Obstacle | undefined {
  const now = timeOf(context.now);
  const date = isTyped || isByTrainer ? now : timeOf(nextSmsTime(context, isReminder));
  if (until && date > now && date >= until) return 'Too late for an SMS';
  const { business_name } = context.business;
  const signed = isTyped || text.includes(business_name) ? text : `${text}\n${business_name}`;
  if (!payCredits(context, smsCredits(signed.length, isUnicode))) return 'No SMS credits left';
  const from = String(notificationsOf(context)['sms_sender_id']);
  mail(context.service, { from, to, date, subject: 'SMS', text: prefix + signed });
  return undefined;
}

function sendEmail(
  context: Context,
  to: string,
  subject: string,
  words: string,
  { from, attached }: Sending,
): void {
  const { business_name } = context.business;
  // Many messages already end with the name of the business.
  const signed = words.endsWith(business_name) ? words : `${words}\n\n${business_name}`;
  const text = `${signed}\n${siteShown(context)}`.trim();
  const email = { from, to, date: timeOf(context.now), subject, text };
  mail(context.service, { ...email, ...(attached && { attached: serializeDocument(attached) }) });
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
