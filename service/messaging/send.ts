import { smsCredits } from '../../src/app/messaging/sms-box/sms-length.ts';
import { mail } from '../accounts/outbox.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Paper } from '../core/pdf-parts.ts';
import { keepPaper } from '../core/pdf.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { wordsOf } from '../core/words.ts';
import { notificationsOf } from '../settings/notifications.ts';
import { siteShown } from '../settings/web-address.ts';
import { messages } from './message-record.ts';
import type { Message } from './message-record.ts';
import { agreesTo } from './preferences.ts';
import type { Topic } from './preferences.ts';
import { readerOf } from './reader.ts';
import { nextSmsTime } from './reminder-times.ts';

type Letter = Pick<Message, 'type' | 'subject' | 'text'> & Partial<Pick<Message, 'is_read' | 'request'>>;

interface Sending {
  /** A longer text costs more, and so do signs that aren't standard ones. */
  readonly isUnicode?: boolean;
  /** Clients may not want to be written to about it. */
  readonly topic?: Topic;
  /** Who signs an e-mail, if not the business. */
  readonly from?: string;
  /** The document that an e-mail brings. */
  readonly attached?: Paper;
  /** Its hour was chosen for it. Other notices by SMS wait for the hours that the business allows. */
  readonly isTimed?: boolean;
  /** From then on a text that has had to wait is no use. */
  readonly until?: string;
}

/** Why somebody can't be told. */
export type Obstacle =
  | 'No email address'
  | 'No mobile number'
  | 'No SMS credits left'
  | 'Want no such messages'
  | 'Too late for an SMS';

/**
 * The one road from the business to a client. Nothing leaves this service: what would have stands in the outbox, and with
 * the messages that were sent. Returns nothing when it can't be sent, for which `sendOrSay` has the reason. What is written
 * within the app needs no address. Mail for a member of a family goes to its main account.
 *
 * Notices that the business sends by itself count as read.
 */
export function send(
  context: Context,
  client: Stored<Client>,
  letter: Letter,
  sending?: Sending,
): Stored<Message> | null {
  const sent = sendOrSay(context, client, letter, sending);
  return typeof sent === 'string' ? null : sent;
}

export function sendOrSay(
  context: Context,
  client: Stored<Client>,
  { type, subject, text, is_read = 1, request }: Letter,
  { isUnicode = false, topic, from, attached, isTimed = false, until }: Sending = {},
): Stored<Message> | Obstacle {
  const way = type === 'sms' ? 'phone1' : 'email';
  const reader = readerOf(context, client, way);
  if (!reader[way] && type !== 'message') return type === 'sms' ? 'No mobile number' : 'No email address';
  if (topic && [client, reader].some(({ id }) => !agreesTo(context, id, type, topic)))
    return 'Want no such messages';
  const { business_name } = context.business;
  const date = timeOf(context.now);
  const words = wordsOf(text);
  const member = reader.id === client.id ? '' : `${fullName(client)}: `;
  if (type === 'sms') {
    // What people write goes out as they have counted it, and at once.
    const isNotice = Boolean(is_read);
    const leaves = isNotice && !isTimed ? timeOf(nextSmsTime(context)) : date;
    if (until && leaves > date && leaves >= until) return 'Too late for an SMS';
    const signed = isNotice && !words.includes(business_name) ? `${words}\n${business_name}` : words;
    if (!payCredits(context, smsCredits(signed.length, isUnicode))) return 'No SMS credits left';
    mail(context.service, {
      from: String(notificationsOf(context)['sms_sender_id']),
      to: reader.phone1,
      date: leaves,
      subject: 'SMS',
      text: member + signed,
    });
  } else if (reader.email) {
    // Many sign with the name of the business.
    const signed = words.endsWith(business_name) ? words : `${words}\n\n${business_name}`;
    const mailed = `${signed}\n${siteShown(context)}`;
    const letter = { from, to: reader.email, date, subject: member + subject, text: mailed };
    mail(context.service, { ...letter, ...(attached && { attached: keepPaper(attached) }) });
  }
  return messages(context).add({
    client_id: client.id,
    from: 'business',
    type,
    subject,
    text,
    date,
    is_read,
    ...(request && { request }),
  });
}

function payCredits(context: Context, cost: number): boolean {
  const { id, sms_credits } = context.business;
  if (sms_credits < cost) return false;
  context.accounts.businesses.change(id, { sms_credits: sms_credits - cost });
  return true;
}

/** What a client writes, or does by themselves, stands in the business's inbox. */
export const takeIn = (
  context: Context,
  { subject, text, request }: Pick<Message, 'subject' | 'text'> & Partial<Pick<Message, 'request'>>,
): Stored<Message> =>
  messages(context).add({
    client_id: context.clientId ?? '',
    from: 'client',
    type: 'message',
    subject,
    text,
    date: timeOf(context.now),
    is_read: 0,
    ...(request && { request }),
  });
