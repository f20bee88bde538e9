import type { Write } from '@core/data/write.service';
import type { ClientRecordService } from '../client-record.service';

/** With the link by which a client sets their first password. */
export const activationMail = (records: ClientRecordService, id: string): Write => ({
  send: () => records.sendActivationEmail(id),
  refused: 'Unable to send activation email',
});

/** With the link by which a client who has a password sets another. */
export const resetMail = (
  records: ClientRecordService,
  email: string | null | undefined,
  userId = '',
): Write => ({
  send: () => records.sendResetPasswordEmail(email?.trim() ?? '', userId),
  refused: 'Unable to send password reset email',
});
