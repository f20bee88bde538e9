import type { Question } from './alert.service';

/** Before something is left that was changed and not saved. */
export const SAVE_CHANGES: Question = { message: 'Would you like to save the changes?' };

/** Before a message is left that nobody has got yet. */
export const SEND_MESSAGE: Question = {
  header: 'Message not sent',
  message: 'What you have entered is lost when you leave. Would you like to send it?',
  yes: 'Send',
  no: 'Leave',
};
