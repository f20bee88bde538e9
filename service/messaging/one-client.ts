/*
 * Lets staff message one client and set that client's own reminder times. Both reminder codes look
 * up the client's saved record through the same helper, so reading and saving work on the same
 * row. Sending splits by mode into email or SMS, and each path finds the client, turns the typed
 * text into markup and refuses the request if `send` reports failure. The default reminder texts
 * come from the business's notification settings, not from the client's record.
 */
import { format } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import { requestedClient } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, flag, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { notificationsOf } from '../settings/notifications.ts';
import { REMINDERS, remindersIn } from './reminder-times.ts';
import type { ClientReminders } from './reminder-times.ts';
import { send } from './send.ts';
import { checkSms } from './write.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;

/**
 * `saved` is undefined until reminders are first stored for this client, and both callers handle
 * that.
 */
function savedFor(context: Context, request: Fields) {
  const { id } = requestedClient(context, request);
  return { id, saved: remindersIn(context).where(({ client_id }) => client_id === id)[0] };
}

function saveReminders(request: Fields, context: Context): void {
  const { id, saved } = savedFor(context, request);
  // An empty string is kept as it is, while a count of zero becomes the number 0, so the two stay
  // distinct. A count of 24 is stored as the string "24".
  const hoursIn = (value: unknown) => (value === '' ? '' : String(countOf(value) || '') || 0);
  const hours = REMINDERS.map((name) => [name, hoursIn(request[name])] as const);
  const reminders = { ...(Object.fromEntries(hours) as Omit<ClientReminders, 'client_id'>), client_id: id };
  // Changing the existing row keeps a client at one record, which matters because `savedFor` reads
  // only the first match.
  if (saved) remindersIn(context).change(saved.id, reminders);
  else remindersIn(context).add(reminders);
}

/** Describes the default reminder of the business: "24 hours", "2 days before, at 9:00 AM" or "never". */
function defaultReminderText(settings: Fields, name: string): string {
  const hours = Number(settings[`${name}_before_event_hours`] ?? 0);
  // Holds days and hour of day in one number: 57 gives 57 % 24 = 9 and 57 / 24 cut to 2, so "2
  // days before, at 9:00 AM". It counts only if the plain hours are zero.
  const prior = Number(settings[`${name}_prior_hours`] ?? 0);
  if (hours) return counted(hours, 'hour');
  if (!prior) return 'never';
  const time = format(new Date(2000, 0, 1, prior % 24), 'h:mm a');
  return `${counted(Math.trunc(prior / 24), 'day')} before, at ${time}`;
}

const sendTo = byMode({
  email: (request, context) => {
    const client = requestedClient(context, request);
    const message = longText(request['message']);
    if (!message) throw refuse('Please enter Email message');
    const content = { subject: text(request['subject']), text: asMarkup(message) };
    if (!send(context, client, { ...content, type: 'email', is_read: 0 }))
      throw refuse('Client has no email address');
    return { success: 'Message sent successfully!' };
  },
  // Text messages cost the business money.
  sms: { needs: TrainerConstants.MESSAGING_PERMISSION, run: sendSms },
});

/**
 * Must stay a function declaration: `sendTo` refers to it while the module loads, before this line
 * is reached.
 */
function sendSms(request: Fields, context: Context): object {
  const client = requestedClient(context, request);
  const message = longText(request['message']);
  const isUnicode = flag(request['unicode_enabled']) === 1;
  // Checks the text as typed, before it becomes markup, and with the same unicode choice that
  // `send` gets.
  checkSms(context, message, 1, isUnicode);
  const content = { subject: '', text: asMarkup(message) };
  if (!send(context, client, { ...content, type: 'sms', is_read: 0 }, { isUnicode, isTyped: true }))
    throw refuse('Client has no mobile phone number');
  return { success: 'Message sent successfully!' };
}

export const oneClientMessaging: Area = {
  codes: {
    get_client_messaging_data: {
      needs: [CLIENTS, TrainerConstants.MESSAGING_PERMISSION],
      get: (_request, context) => ({ empty_sms_balance: context.business.sms_credits < 1 ? 1 : 0 }),
    },
    send_message_to_client: { needs: CLIENTS, set: sendTo },
    client_notification: {
      needs: CLIENTS,
      get: (request, context) => {
        const { saved } = savedFor(context, request);
        // Only a missing value becomes 0. With `||`, a stored empty string would be lost.
        return Object.fromEntries(REMINDERS.map((name) => [name, saved?.[name] ?? 0]));
      },
      set: saveReminders,
    },
    client_notification_settings_text: {
      needs: CLIENTS,
      get: (_request, context) => {
        const settings = notificationsOf(context);
        return {
          email_default_settings_text: defaultReminderText(settings, 'email_reminder'),
          sms_default_settings_text: defaultReminderText(settings, 'sms_reminder'),
          email_upcoming_payment_client_reminder_before_hours: defaultReminderText(
            settings,
            'email_upcoming_payment_reminder',
          ),
          sms_upcoming_payment_client_reminder_before_hours: defaultReminderText(
            settings,
            'sms_upcoming_payment_reminder',
          ),
        };
      },
    },
  },
};
