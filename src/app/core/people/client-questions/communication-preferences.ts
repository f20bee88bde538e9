import { toBoolean } from '@core/records/base-model-helpers';

const KINDS = [
  ['booking_notifications', 'Booking Notifications & Reminders'],
  ['payment_notifications', 'Payment Reminders'],
  ['packages_memberships_notifications', 'Package & Membership Notifications'],
  ['marketing_news_promos_notifications', 'Marketing / News / Promos'],
] as const;

export type PreferenceFlag = `${'email' | 'sms'}_${(typeof KINDS)[number][0]}`;

/** Which messages a client accepts by email and text message. */
export type CommunicationPreferences = Readonly<Record<PreferenceFlag, boolean>>;

/** The topics of messages, each with its flags for email and text messages. */
export const PREFERENCE_ROWS = KINDS.map(([kind, title]) => {
  const flags: readonly PreferenceFlag[] = [`email_${kind}`, `sms_${kind}`];
  return { title, flags };
});

/** Reads the eight flags of a client. All of them are on if the client has no preferences yet. */
export function readPreferences(data?: object | null): CommunicationPreferences {
  const stored = data as Readonly<Record<string, unknown>> | null | undefined;
  const flags = PREFERENCE_ROWS.flatMap((row) => row.flags);
  return Object.fromEntries(
    flags.map((flag) => [flag, !stored || toBoolean(stored[flag])]),
  ) as CommunicationPreferences;
}

export interface WithForm {
  readonly quests_enabled?: unknown;
  readonly quests_builder_options?: {
    readonly quests_custom_data?: readonly { readonly type?: string }[] | null;
  } | null;
}

/**
 * Whether the client form includes both preferences and a signature. False while the form is turned off, as
 * clients couldn't change their preferences there.
 */
export function asksToSignPreferences({ quests_enabled, quests_builder_options }: WithForm): boolean {
  const types = Object.values(quests_builder_options?.quests_custom_data ?? {}).map(({ type }) => type);
  const isAsked = types.includes('digital_signature') && types.some((type) => type !== 'digital_signature');
  return toBoolean(quests_enabled) && isAsked;
}
