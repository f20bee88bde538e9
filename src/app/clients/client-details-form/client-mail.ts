import type { Write } from '@core/data/write.service';
import type { ClientService } from '@core/people/client.service';

/** With the link by which a client sets their first password. */
export const activationMail = (clients: ClientService, id: string): Write => ({
  send: () => clients.sendActivationEmail(id),
  refused: 'Unable to send activation email',
});

/** With the link by which a client who has a password sets another. */
export const resetMail = (clients: ClientService, email: string | null | undefined, userId = ''): Write => ({
  send: () => clients.sendResetPasswordEmail(email?.trim() ?? '', userId),
  refused: 'Unable to send password reset email',
});
