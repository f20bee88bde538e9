/** The answer to a client's session request. */
export const SessionRequestStatus = {
  APPROVED: '1',
  APPROVED_BY_CLIENT: '2',
  OTHER_TIME_SUGGESTED: '3',
  DECLINED: '4',
  SUGGESTED_BY_CLIENT: '5',
} as const;

/** The replies that the business can give to a session request. */
export const SessionRequestReplyType = {
  APPROVED: 'approve',
  DECLINED: 'decline',
  SUGGEST_OTHER_TIME: 'suggest',
} as const;
export type SessionRequestReply = (typeof SessionRequestReplyType)[keyof typeof SessionRequestReplyType];

export class MessagingConstants {
  static readonly GET_LIS_REQUEST = 'messages_list';
  static readonly GET_ONE_MESSAGE = 'get_one_message';
  static readonly SEND_EMAIL = 'send_email';
  static readonly SEND_SMS = 'send_sms';
  static readonly DELETE_BY_BUSINESS = 'pts_message';
  static readonly DELETE_BY_CLIENT = 'clients_message';

  static readonly INBOX_TYPE = 'inbox';
  static readonly SENT_TYPE = 'sent';

  /** Sent within the app, not by email or SMS. */
  static readonly MESSAGE_TYPE = 'message';
  static readonly EMAIL_TYPE = 'email';
  static readonly SMS_TYPE = 'sms';
}
