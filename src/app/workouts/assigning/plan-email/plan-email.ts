import { hasMail } from '@core/people/reach';

/** Whether to email a plan to clients as a PDF, and the text. */
export interface PlanEmail {
  readonly isOn: boolean;
  /** Markup. Null until loaded or edited; the service then uses its default. */
  readonly text: string | null;
}

export const NO_EMAIL: PlanEmail = { isOn: false, text: null };

/** No email is sent if the user has deleted the text. */
export const toEmailRequest = ({ isOn, text }: PlanEmail) => ({
  email_training_assigns: Number(isOn && text !== ''),
  ...(isOn && text && { 'workout-sendemail-preview': text, workout_email_use_body: 1 }),
});

interface Recipient {
  readonly first?: string;
  readonly last?: string;
  readonly email?: string | null;
  readonly has_email?: unknown;
}

/**
 * A notice about clients without an email address, or "". Names are left out if only one client is selected.
 */
export function noAddressText(clients: readonly Recipient[]): string {
  const missing = clients.filter((client) => !hasMail(client));
  if (!missing.length) return '';
  const text =
    missing.length === 1
      ? 'This client has no email address saved on profile.'
      : 'These clients have no email address saved on profile.';
  const names = missing.map(({ first, last }) => [first, last].filter(Boolean).join(' ')).join(', ');
  return clients.length === 1 ? text : `${text} ${names}`;
}
