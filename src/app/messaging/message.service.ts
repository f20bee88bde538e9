import { Injectable } from '@angular/core';
import { type Observable, finalize, map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { ClientModel as Client } from '@core/people/client.model';
import { MessageModel as Message } from './message.model';
import type { SessionRequestReply } from './messaging.constants';
import { type MessageTab, messagesState } from './messages.state';

export interface MessageFilter {
  readonly client_id?: string | null;
  /** Ids of the last messages loaded. The next page begins after them. */
  readonly last_message_id?: string;
  readonly last_sms_id?: string;
  readonly query?: string;
}

/** A message with its full text. */
export interface MessageRecord {
  readonly subject?: string | null;
  readonly client_id?: string;
  readonly client_first?: string | null;
  readonly client_last?: string | null;
  /** Markup. */
  readonly body_message?: string | null;
  readonly allow_reply?: number | boolean;
  readonly request_id?: string | null;
  readonly request_status?: string | null;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly request_date?: string | null;
  /** Minutes. */
  readonly request_duration?: number | string | null;
  readonly request_trainer_id?: string | null;
  readonly request_trainer_first?: string | null;
  readonly request_trainer_last?: string | null;
  /** The session is in the calendar. */
  readonly request_is_booked?: number | boolean;
  /** The client's choices: names to show, and ids to prefill the form of the session. */
  readonly request_service?: string;
  readonly request_location?: string;
  readonly request_category?: string;
  readonly request_session_type_id?: string;
  readonly request_location_id?: string;
  readonly request_category_id?: string;
  readonly request_cost?: number;
}

/** An email from the business to several clients, or a reply to one of them. */
export interface MessageToClients {
  readonly mode: 'pts';
  readonly text: string;
  readonly subject: string;
  readonly clients: readonly string[] | string;
  readonly message_answer_id?: string;
  readonly request?: SessionRequestReply | null;
  /** "DD/MM/YYYY" */
  readonly date?: string;
  /** "1:15 pm" */
  readonly time?: string;
}

export interface MessageToTrainer {
  readonly mode: 'clients';
  readonly subject?: string;
  readonly text: string;
  readonly message_answer_id?: string;
}

/** The messages between a business and its clients. */
@Injectable({ providedIn: 'root' })
export class MessageService extends BaseDataService {
  getList(type: MessageTab, filter: MessageFilter): Observable<Reply> {
    const set = Object.entries(filter).filter(([, value]) => Boolean(value));
    return this.hapiGet(Message.GET_LIS_REQUEST, { type, ...Object.fromEntries(set) });
  }

  getOneMessage(id: string, type: string): Observable<MessageRecord> {
    return this.hapiGet(Message.GET_ONE_MESSAGE, { id, type }).pipe(map(payloadOf<MessageRecord>));
  }

  readonly sendEmail = (message: MessageToClients | MessageToTrainer) =>
    this.#refreshSent(this.hapiSet(Message.SEND_EMAIL, message));
  readonly sendSMS = (message: string, client_id: readonly string[]) =>
    this.#refreshSent(this.hapiSet(Message.SEND_SMS, { message, client_id }));
  /** Sends to one client, from that client's messaging page. */
  readonly sendMessage = (message: object) =>
    this.#refreshSent(this.hapiSet(Client.SEND_MESSAGE_REQUEST, message));
  readonly deletePtsMessage = (id: string) => this.hapiDelete(Message.DELETE_BY_BUSINESS, id);
  readonly deleteClientsMessage = (id: string) => this.hapiDelete(Message.DELETE_BY_CLIENT, id);

  /** Reloads the sent messages when next opened, even after a failure, as users check there whether the message was sent. */
  #refreshSent(reply: Observable<Reply>): Observable<Reply> {
    return reply.pipe(finalize(() => this.state.markStale(this.state.of(messagesState).sent)));
  }
}
