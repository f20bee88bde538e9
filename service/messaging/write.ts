import { markup } from '../../src/app/core/records/markup.ts';
import {
  SessionRequestReplyType,
  SessionRequestStatus,
} from '../../src/app/messaging/messaging.constants.ts';
import { counted, firstOf } from '../../src/app/core/records/texts.ts';
import { smsCredits, smsLimit } from '../../src/app/messaging/sms-box/sms-length.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { earliestToday, isDay, timeIn, whenOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, idsOf, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup, wordsOf } from '../core/words.ts';
import { isToBook, messageFor, messages } from './message-record.ts';
import type { Message, SessionRequest } from './message-record.ts';
import { acceptsMessages } from './preferences.ts';
import { recipientFor } from './reader.ts';
import { send, addToInbox } from './send.ts';
import { notifyOfMessage } from './notify-trainers.ts';

type MessageText = Pick<Message, 'subject' | 'text'>;

interface Recipients {
  readonly clients: readonly Stored<Client>[];
  /** The number of clients removed or assigned to another trainer since they were chosen. */
  readonly lost: number;
}

/** The most clients named in a message. */
const NAMED = 3;

/** Rejects the message if any client has no email address or number, so that nobody is missed. */
function recipients(context: Context, ids: unknown, contact: 'email' | 'phone1'): Recipients {
  const chosen = [...new Set(idsOf(ids))];
  const canSee = clientVisibilityTest(context);
  const available = chosen.filter((id) => context.clients.find(id) && canSee(id));
  const clients = (available.length > 0 ? available : chosen).map((id) => clientFor(context, id));
  if (clients.length === 0) throw refuse('Please choose a client.');
  const without = clients.filter((client) => !recipientFor(context, client, contact)[contact]).map(fullName);
  const missing = contact === 'email' ? 'email address' : 'mobile number';
  if (without.length > 0)
    throw refuse(markup`No ${missing} is stored for ${firstOf(without, NAMED).join(', ')}.`);
  return { clients, lost: chosen.length - clients.length };
}

export function writeToClients(request: Fields, context: Context): object | undefined {
  const content = { subject: text(request['subject']), text: longText(request['text']) };
  if (!content.subject || !wordsOf(content.text)) throw refuse('Please enter a subject and a message.');
  const answered = idOf(request['message_answer_id']);
  if (answered) {
    answer(request, context, messageFor(context, answered), content);
    return undefined;
  }
  return sendToAll(context, recipients(context, request['clients'], 'email'), { ...content, type: 'email' });
}

/**
 * Messages to several clients count as news. The reply names the clients who have turned news off if there are few, so
 * that the sender can write to them separately.
 */
function sendToAll(
  context: Context,
  { clients, lost }: Recipients,
  content: MessageText & Pick<Message, 'type'>,
): object {
  const acceptsNews = ({ id }: Stored<Client>) =>
    clients.length + lost === 1 || acceptsMessages(context, id, content.type, 'marketing_news_promos');
  const names = clients.filter((client) => !acceptsNews(client)).map(fullName);
  const newsOff =
    names.length > NAMED
      ? `Not sent to ${names.length} clients who have turned off news.`
      : markup`Not sent to ${names.join(', ')}: news turned off. If this isn't news, write to each client separately.`;
  const not_told = [
    names.length > 0 && newsOff,
    lost > 0 &&
      `Not sent to ${counted(lost, 'client')}: removed or assigned to another trainer since you chose them.`,
  ]
    .filter(Boolean)
    .join(' ');
  if (names.length === clients.length) throw refuse(not_told);
  for (const client of clients)
    if (acceptsNews(client)) send(context, client, { ...content, is_read: 0 }, { isTyped: true });
  return { success: true, ...(not_told && { not_told }) };
}

/** A reply repeats at most this many characters of the message that it answers. */
const QUOTED = 200;

const IN_REPLY = 'In reply to:';

/**
 * Adds the beginning of the message that is answered, as many have the same subject. Leaves out what that message
 * answered itself.
 */
function withQuote(reply: string, answered: Message): string {
  const [written = ''] = wordsOf(answered.text).split(IN_REPLY);
  // Spread, as `slice` of a text could cut an emoji in two.
  const quoted = [...(written.trim() || answered.subject)].slice(0, QUOTED).join('');
  return `${reply}${markup`<p>${IN_REPLY} ${quoted}</p>`}`;
}

const ANSWERED: readonly string[] = [
  SessionRequestStatus.APPROVED,
  SessionRequestStatus.DECLINED,
  SessionRequestStatus.OTHER_TIME_SUGGESTED,
];

function answer(request: Fields, context: Context, answered: Stored<Message>, content: MessageText): void {
  if (answered.from === 'business') throw refuse("You can't reply to this message.");
  const client = clientFor(context, answered.client_id);
  const sessionRequest = answered.request;
  if (!sessionRequest) {
    const body = withQuote(content.text, answered);
    send(context, client, { ...content, text: body, type: 'message', is_read: 0 });
    return;
  }
  const { status, outcomeText, suggestion } = decisionIn(request, sessionRequest, context);
  // An approved session can still be declined or moved until it's booked.
  const isOpenAgain = isToBook(context, answered) && status !== SessionRequestStatus.APPROVED;
  if (ANSWERED.includes(sessionRequest.status) && !isOpenAgain) {
    // Accept the same answer again, as the app may not have received the first confirmation.
    if (sessionRequest.told === outcomeText && sessionRequest.answered_by === context.trainerId) return;
    throw refuse('This request has already been answered.');
  }
  const answeredRequest = { ...sessionRequest, status, answered_by: context.trainerId, told: outcomeText };
  messages(context).change(answered.id, { request: answeredRequest });
  const body = `${content.text}<p>${outcomeText}</p>`;
  send(context, client, { ...content, text: body, type: 'message', is_read: 0, request: suggestion });
}

interface Decision {
  readonly status: string;
  /** Sent to the client below the trainer's text. */
  readonly outcomeText: string;
  readonly suggestion?: SessionRequest;
}

function decisionIn(request: Fields, sessionRequest: SessionRequest, context: Context): Decision {
  switch (request['request']) {
    case SessionRequestReplyType.APPROVED:
      return {
        status: SessionRequestStatus.APPROVED,
        outcomeText: `Your request for ${whenOf(sessionRequest)} was approved.`,
      };
    case SessionRequestReplyType.DECLINED:
      return {
        status: SessionRequestStatus.DECLINED,
        outcomeText: `Your request for ${whenOf(sessionRequest)} was declined.`,
      };
    case SessionRequestReplyType.SUGGEST_OTHER_TIME: {
      const date = `${text(request['date']).split('/').reverse().join('-')} ${timeIn(request['time']) ?? ''}`;
      if (!isDay(date.slice(0, 10)) || date.length < 19) throw refuse('Please choose a date and a time.');
      if (date < earliestToday(context.now)) throw refuse('Please choose a time in the future.');
      return {
        status: SessionRequestStatus.OTHER_TIME_SUGGESTED,
        outcomeText: `Other time suggested: ${whenOf({ date })}.`,
        suggestion: { ...sessionRequest, date, status: '' },
      };
    }
    default:
      throw refuse('Please approve or decline the request, or suggest another time.');
  }
}

/**
 * A client's reply to a suggested time is a request for that session, which the business can approve. Further replies
 * are plain messages, so that the same session isn't requested twice.
 */
export function writeToBusiness(request: Fields, context: Context): void {
  const id = idOf(request['message_answer_id']);
  const answered = id ? messageFor(context, id) : null;
  if (answered?.from === 'client') throw refuse("You can't reply to this message.");
  const typed = longText(request['text']);
  const written = answered ? typed : asMarkup(typed);
  if (!wordsOf(written)) throw refuse('Please enter a message.');
  const body = answered ? withQuote(written, answered) : written;
  const suggestion = answered?.request?.answered_by ? undefined : answered?.request;
  addToInbox(context, { subject: text(request['subject']), text: body, request: suggestion });
  if (answered && suggestion)
    messages(context).change(answered.id, { request: { ...suggestion, answered_by: context.clientId } });
  const client = context.clients.get(context.self);
  const news = { subject: `${fullName(client)} sent you a message`, text: body };
  notifyOfMessage(context, news, (suggestion ?? client).trainer_id, Boolean(suggestion));
}

export function sendSms(request: Fields, context: Context): object {
  const message = longText(request['message']);
  const chosen = recipients(context, request['client_id'], 'phone1');
  checkSms(context, message, chosen.clients.length);
  return sendToAll(context, chosen, { type: 'sms', subject: '', text: asMarkup(message) });
}

/** Call this before the first text message is sent. */
export function checkSms(context: Context, message: string, count: number, isUnicode = false): void {
  if (!message) throw refuse('Please enter SMS text message');
  const most = smsLimit(isUnicode);
  if (message.length > most) throw refuse(`A text message can have up to ${most} characters.`);
  const cost = smsCredits(message.length, isUnicode) * count;
  const { sms_credits } = context.business;
  if (cost > sms_credits)
    throw refuse(`This needs ${counted(cost, 'SMS credit')}, but you have ${sms_credits} left.`);
}
