import { now } from '@core/records/clock';
import { clockText, format, isFuture, parse, toDay } from '@core/records/days';
import { isEmpty } from '@core/records/texts';
import type { MessageModel } from '../message.model';
import type { MessageToClients } from '../message.service';
import { SessionRequestReplyType as Reply, type SessionRequestReply } from '../messaging.constants';

/** The form of an email to clients, with the answer to a session request if it replies to one. */
export interface EmailForm {
  readonly clientIds: readonly string[];
  readonly subject: string;
  /** Markup. */
  readonly body: string | null | undefined;
  readonly request: SessionRequestReply | null;
  /** The suggested date as "yyyy-MM-dd", and one of `SUGGESTED_TIMES`. */
  readonly date: string;
  readonly time: string;
}

/** The quarter hours of a day: "12:00 am" to "11:45 pm". */
export const SUGGESTED_TIMES: readonly string[] = Array.from({ length: 96 }, (_, quarter) =>
  clockText(quarter * 15),
);

export function missingFields(
  { clientIds, subject, body, request, date, time }: EmailForm,
  isRequest: boolean,
) {
  const isSuggestion = isRequest && request === Reply.SUGGEST_OTHER_TIME;
  const isDateWrong = !date || date < toDay(now());
  return {
    sendEmailClientIds: !clientIds.length,
    emailSubject: isEmpty(subject),
    emailBody: isEmpty(body),
    decision: isRequest && !request,
    suggestedDate: isSuggestion && isDateWrong,
    // The list offers all times, even those that have already passed today.
    suggestedTime:
      isSuggestion && (!time || (!isDateWrong && !isFuture(parse(`${date} ${time}`, 'yyyy-MM-dd h:mm a')))),
  };
}

/** The subject of a reply. */
export const replySubject = (subject: string | null | undefined): string =>
  subject && !/^re:/i.test(subject) ? `Re: ${subject}` : (subject ?? '');

/** Builds the request to the service. A reply goes only to the sender of the message. */
export function toRequest(
  { clientIds, subject, body, request, date, time }: EmailForm,
  answered?: MessageModel,
): MessageToClients {
  const message = { mode: 'pts', text: body ?? '', subject } as const;
  if (!answered) return { ...message, clients: clientIds };
  return {
    ...message,
    clients: clientIds[0] ?? '',
    message_answer_id: answered.message_id,
    request,
    ...(request === Reply.SUGGEST_OTHER_TIME && { date: format('dd/MM/yyyy', date), time }),
  };
}
