import type { Write } from '@core/data/write.service';
import type { ClientRecordService } from '../client-record.service';

/** Sends the link for setting a first password. */
export const activationMail = (records: ClientRecordService, id: string): Write => ({
  send: () => records.sendActivationEmail(id),
  refused: 'Unable to send activation email',
});

/** Sends the link for resetting a password. */
export const resetMail = (
  records: ClientRecordService,
  email: string | null | undefined,
  userId = '',
): Write => ({
  send: () => records.sendResetPasswordEmail(email?.trim() ?? '', userId),
  refused: 'Unable to send password reset email',
});
