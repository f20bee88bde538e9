import { readRecord } from '@core/records/read-record';
import { MessagingConstants } from './messaging.constants';

const TAGS = /<[^>]+>/g;
const PREVIEW = 100;

/** A row in the inbox or the sent messages. */
export class MessageModel extends MessagingConstants {
  declare readonly message_id: string;
  /** "message", "email" or "sms" */
  declare readonly message_type: string;
  /** Sent within the app, not by email or SMS. */
  declare readonly is_message: boolean;
  declare readonly is_read: boolean;
  /** Seconds since 1970. */
  declare readonly timestamp: number;
  declare readonly client_id: string;
  declare readonly client_first?: string | null;
  declare readonly client_last?: string | null;
  declare readonly client_color?: string | null;
  /** Markup. */
  declare readonly body_message?: string | null;
  declare readonly request_id?: string | null;
  /** One of `SessionRequestStatus`, once a request has been answered. */
  declare readonly request_status?: string | null;
  /** The request was approved, but the session isn't in the calendar yet. */
  declare readonly request_is_to_book: boolean;

  constructor(data: object = {}) {
    super();
    readRecord<MessageModel>(this, data, {
      flags: ['is_message', 'is_read', 'request_is_to_book'],
      wholes: ['timestamp'],
    });
  }

  get fullname(): string {
    return `${this.client_first ?? ''} ${this.client_last ?? ''}`.trim();
  }

  get date(): Date {
    return new Date(this.timestamp * 1000);
  }

  get is_session_request(): boolean {
    return this.is_message && Boolean(this.request_id);
  }

  get is_sms(): boolean {
    return !this.is_message && this.message_type === MessageModel.SMS_TYPE;
  }

  get label(): string {
    if (this.is_session_request) return 'Session request';
    if (this.is_message) return 'Message';
    return this.is_sms ? 'SMS' : 'Email';
  }

  /** The beginning of the text, without tags. */
  get body(): string {
    return (this.body_message ?? '').slice(0, PREVIEW).replace(TAGS, ' ');
  }
}
