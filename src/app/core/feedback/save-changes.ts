import type { Question } from './alert.service';

/** For leaving a form with unsaved changes. */
export const SAVE_CHANGES: Question = { message: 'Would you like to save the changes?' };

/** For leaving a message that hasn't been sent. */
export const SEND_MESSAGE: Question = {
  header: 'Message not sent',
  message: 'If you leave now, your message will be lost. Would you like to send it?',
  yes: 'Send',
  no: 'Leave',
};
