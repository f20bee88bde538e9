/*
 * Turns the form for notifications into stored settings, and answers from them who is to be told
 * about something. `saveNotifications` handles the fields that were sent, and `notificationsOf`
 * reads the settings with their defaults, for which the same helpers are used. A notice to
 * trainers is stored as 0 for nobody, 1 for the owner alone, or a JSON list of ids, which
 * `receivers` writes and `trainersToNotify` reads, so both have to agree on this form.
 */
import {
  COUNTS,
  SWITCHES,
  TO_TRAINERS,
  WITH_EXPIRY,
} from '../../src/app/settings/setting-notifications/notice-names.ts';
import type { Context } from '../core/context.ts';
import { timeIn } from '../core/dates.ts';
import type { Trainer } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { countOf, fieldsOf, flag, idsOf, numberOf, readSentFields, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

/** The form's choice, and the prefix of the stored values that depend on it. */
const REMINDERS = [
  ['email_allow_radio', 'email_reminder'],
  ['sms_allow_radio', 'sms_reminder'],
  ['email_upcoming_payment_allow_radio', 'email_upcoming_payment_reminder'],
  ['sms_upcoming_payment_allow_radio', 'sms_upcoming_payment_reminder'],
] as const;

/**
 * The start comes first: `saveNotifications` takes them apart in this order.
 */
const TIMES = ['sms_time_restrict_from', 'sms_time_restrict_to'];

const all = (names: readonly string[], value: unknown) => names.map((name) => [name, value] as const);

/** Stands for the trainer of the session or class in a list of trainers. */
const ASSIGNED = '-1';

const ONLY_ASSIGNED = JSON.stringify([ASSIGNED]);

/** Everything is off, except for what most businesses need. */
const NOTIFICATIONS: Fields = {
  ...Object.fromEntries([...all([...TO_TRAINERS, ...SWITCHES], 0), ...all(COUNTS, null)]),
  ...expiryDays(Object.fromEntries(all(WITH_EXPIRY, 0))),
  ...reminders(Object.fromEntries(REMINDERS.map(([mode]) => [mode, 'never']))),
  email_reminder_before_event_hours: '24',
  email_book_cancel_pts_notify: ONLY_ASSIGNED,
  email_only_cancel_pts_notify: ONLY_ASSIGNED,
  email_book_cancel_session_pts_notify: ONLY_ASSIGNED,
  email_only_cancel_session_pts_notify: ONLY_ASSIGNED,
  email_book_cancel_client_notify: 1,
  email_book_cancel_session_client_notify: 1,
  email_clients_move_from_waiting_list: 1,
  email_client_stripe_failed_charge: 1,
  email_pts_notification_failed_reccurring_payment: 1,
  email_pts_notification_failed_auto_renewed_payment: 1,
  email_when_buying_from_store: 1,
  sms_sender_id: 'Reminder',
  sms_time_restrict_from: '08:00:00',
  sms_time_restrict_to: '21:00:00',
};

export function saveNotifications(request: Fields, context: Context): void {
  const times = readSentFields(request, TIMES, hourIn);
  // If just one of the times is sent, it is compared with the stored other one.
  const [from, to] = TIMES.map((name) => String(times[name] ?? notificationsOf(context)[name]));
  // Times such as 08:00:00 have a fixed width, so comparing them as text gives their order. Equal
  // times are accepted.
  if (from && to && from > to) throw refuse('The second value must be greater than the first value');
  // `receivers` has to come after the flags, as it replaces the 1 of a notice with its list of
  // trainers.
  context.saveSetting('notifications', {
    ...readSentFields(request, [...SWITCHES, ...TO_TRAINERS], flag),
    ...readSentFields(request, COUNTS, countIn),
    ...times,
    ...receivers(request, context),
    ...expiryDays(request),
    ...reminders(request),
  });
}

/**
 * An empty field gives null, while 0 is kept as '0'. As a `const`, this isn't ready yet when
 * `NOTIFICATIONS` is built, which works because the expiry switches are all 0 there.
 */
const countIn = (value: unknown) => (text(value) ? String(countOf(value)) : null);

function receivers(request: Fields, context: Context): object {
  const owner = context.accounts.owner(context.business.id).id;
  const isOn = (name: string) => Object.hasOwn(request, name) && flag(request[name]) === 1;
  return Object.fromEntries(
    TO_TRAINERS.filter(isOn).map((name) => {
      const list = request[`${name}_trainer_ids`];
      // Without a list, the owner is meant. An empty list is kept as '[]', which means all
      // trainers.
      const ids = list === undefined ? [owner] : idsOf(list);
      return [name, ids.length === 1 && ids[0] === owner ? 1 : JSON.stringify(ids)];
    }),
  );
}

function expiryDays(request: Fields): object {
  const sent = WITH_EXPIRY.filter((name) => Object.hasOwn(request, name));
  return Object.fromEntries(
    sent.map((name) => {
      const days = `${name}_expiry_date`;
      // The days count only if both the notice and its own checkbox are on; otherwise the stored
      // value is cleared.
      const isOn = flag(request[name]) && flag(request[`${days}_checkbox`]);
      return [days, isOn ? countIn(request[days]) : null];
    }),
  );
}

/** The app sends only the fields of the selected mode, so the others are cleared. */
function reminders(request: Fields): object {
  const sent = REMINDERS.filter(([mode]) => Object.hasOwn(request, mode));
  return Object.assign(
    {},
    ...sent.map(([, name]) => {
      // Day and hour are stored as one number: 1 day before at hour 9 gives 1 * 24 + 9 = 33.
      const days = request[`${name}_prior_hours_d`];
      const hour = request[`${name}_prior_hours_h`];
      return {
        [`${name}_before_event_hours`]: text(request[`${name}_before_event_hours`]) || null,
        [`${name}_prior_hours`]: days === undefined ? null : numberOf(days) * 24 + numberOf(hour),
      };
    }),
  ) as object;
}

/**
 * Throws for a time that can't be read, before anything has been saved.
 */
function hourIn(value: unknown): string {
  const time = timeIn(value);
  if (!time) throw refuse('Please choose the hours when text messages can be sent');
  return time;
}

export const notificationsOf = (context: Context) =>
  fieldsOf(context.setting('notifications', NOTIFICATIONS));

/** Some trainers have no login or email address. */
export const canBeEmailed = ({ is_deactivated, email }: Trainer) => !is_deactivated && email !== '';

/**
 * The trainers to notify. An empty list means all. If none of them can be reached any more, the owner is
 * notified.
 */
export function trainersToNotify(
  context: Context,
  notice: string,
  assigned: string | null = null,
): readonly Stored<Trainer>[] {
  const value = notificationsOf(context)[notice];
  const owner = context.accounts.owner(context.business.id);
  // Must come before the list is parsed, since 1 isn't a list.
  if (flag(value)) return [owner];
  if (!value) return [];
  const ids = idsOf(JSON.parse(String(value)));
  // With '["-1"]' and the assigned trainer '7', only '7' matches. If nobody is assigned, '-1'
  // matches no one, and the owner is told.
  const isChosen = (id: string) =>
    !ids.length || ids.includes(id) || (ids.includes(ASSIGNED) && id === assigned);
  const found = context.trainers.where((one) => canBeEmailed(one) && isChosen(one.id));
  return found.length ? found : [owner];
}

/** Whether clients are notified automatically. */
export const isNotificationOn = (context: Context, notice: string): boolean =>
  flag(notificationsOf(context)[notice]) === 1;
