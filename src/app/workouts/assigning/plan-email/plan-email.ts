import { hasMail } from '@core/people/reach';

/** Whether clients are mailed a plan as a PDF, and with which words. */
export interface PlanEmail {
  readonly isOn: boolean;
  /** Markup. Null until it was read or written: then the service takes its own. */
  readonly text: string | null;
}

export const NO_EMAIL: PlanEmail = { isOn: false, text: null };

/** Who has emptied the text wants no mail. */
export const toEmailRequest = ({ isOn, text }: PlanEmail) => ({
  email_training_assigns: Number(isOn && text !== ''),
  ...(isOn && text && { 'workout-sendemail-preview': text, workout_email_use_body: 1 }),
});

interface Receiver {
  readonly first?: string;
  readonly last?: string;
  readonly email?: string | null;
  readonly has_email?: unknown;
}

/** Who of the clients can't get it; "" when all can. One client alone needs no name. */
export function noAddressText(clients: readonly Receiver[]): string {
  const missing = clients.filter((client) => !hasMail(client));
  if (!missing.length) return '';
  const text =
    missing.length === 1
      ? 'This client has no email address saved on profile.'
      : 'These clients have no email address saved on profile.';
  const names = missing.map(({ first, last }) => [first, last].filter(Boolean).join(' ')).join(', ');
  return clients.length === 1 ? text : `${text} ${names}`;
}
