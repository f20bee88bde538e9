import { smsCredits } from '../../src/app/messaging/sms-box/sms-length.ts';
import { mail } from '../accounts/outbox.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { wordsOf } from '../core/words.ts';
import { notificationsOf } from '../settings/notifications.ts';
import { siteShown } from '../settings/web-address.ts';
import { messages } from './message-record.ts';
import type { Message } from './message-record.ts';
import { agreesTo } from './preferences.ts';
import type { Topic } from './preferences.ts';

type Letter = Pick<Message, 'type' | 'subject' | 'text'> & Partial<Pick<Message, 'is_read' | 'request'>>;

interface Sending {
  /** A longer text costs more, and so do signs that aren't standard ones. */
  readonly isUnicode?: boolean;
  /** Clients may not want to be written to about it. */
  readonly topic?: Topic;
  /** Who signs an e-mail, if not the business. */
  readonly from?: string;
}

/**
 * The one road from the business to a client. Nothing leaves this service: what would have stands in the outbox, and with
 * the messages that were sent. Returns nothing when it can't be sent: the client has no address or number, or the business
 * no credits left for the text, or the client doesn't want it. What is written within the app needs neither.
 *
 * Notices that the business sends by itself count as read.
 */
export function send(
  context: Context,
  client: Stored<Client>,
  { type, subject, text, is_read = 1, request }: Letter,
  { isUnicode = false, topic, from }: Sending = {},
): Stored<Message> | null {
  const to = type === 'sms' ? client.phone1 : client.email;
  if (!to && type !== 'message') return null;
  if (topic && !agreesTo(context, client.id, type, topic)) return null;
  const words = wordsOf(text);
  if (type === 'sms' && !payCredits(context, smsCredits(words.length, isUnicode))) return null;
  const date = timeOf(context.now);
  if (to) {
    const mailed = `${words}\n\n${context.business.business_name}\n${siteShown(context)}`;
    mail(
      context.service,
      type === 'sms'
        ? { from: String(notificationsOf(context)['sms_sender_id']), to, date, subject: 'SMS', text: words }
        : { from, to, date, subject, text: mailed },
    );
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
