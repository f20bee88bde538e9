/*
 * Tells trainers and clients that a package or membership is running out or has ended. Each
 * exported function works out the wording and which notices are due, then hands them one by one to
 * `notify`, which picks the recipient and the channel. Notices about credits left and about the
 * end stay silent while `findSpare` finds another package to use. Expiry notices are remembered in
 * the package's `told` list; the others keep no record, so they rely on being called at the right
 * moments.
 */
import { addDays, format, subDays } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { send } from '../messaging/send.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { isNotificationOn, notificationsOf } from '../settings/notifications.ts';
import { packageCredits } from './credits.ts';
import { clientPackages, nameOf } from './records.ts';
import type { ClientMembership, ClientPackage, Holding } from './records.ts';
import { findSpare } from './renewal.ts';

type Subject = 'packages_out' | 'packages_finished' | 'memberships_out' | 'memberships_finished';

// All notices about a package say that it renews, as clients would otherwise buy it again.
const RENEWS = ', and renews automatically';

/** The notices about a subject, each with the setting that turns it on. For trainers, it also says who gets the notice. */
const noticesOf = (subject: Subject) =>
  [
    { setting: `email_${subject}`, to: 'trainers' },
    { setting: `email_${subject}_to_client`, to: 'client', type: 'email' },
    { setting: `sms_${subject}_to_client`, to: 'client', type: 'sms' },
  ] as const;

type Notice = ReturnType<typeof noticesOf>[number];

/**
 * Client notices are checked against their setting here, while for trainers the setting is handed
 * on to `notifyTrainers`. `what` must read well after the name, as in "Gold has ended".
 */
function notify(context: Context, holding: Holding, notice: Notice, what: string): void {
  const client = context.clients.get(holding.client_id);
  const name = nameOf(holding);
  if (notice.to === 'trainers') {
    const subject = `${fullName(client)}: ${name} ${what}`;
    notifyTrainers(context, notice.setting, { subject, text: `${name} ${what}.`, clients: [client.id] });
  } else if (isNotificationOn(context, notice.setting)) {
    const message = { subject: `Your ${name} ${what}`, text: markup`Your ${name} ${what}.` };
    send(context, client, { ...message, type: notice.type }, { topic: 'packages_memberships' });
  }
}

/**
 * Having a `package_id` is what tells a package from a membership. The wording depends on `renew`
 * as it is at the time of the call.
 */
export function notifyOfEnd(context: Context, holding: Holding): void {
  if ('package_id' in holding && findSpare(context, holding)) return;
  const subject = 'package_id' in holding ? 'packages_finished' : 'memberships_finished';
  const what = 'renew' in holding && holding.renew ? 'has been renewed' : 'has ended';
  for (const notice of noticesOf(subject)) notify(context, holding, notice, what);
}

/** How many credits or periods are left when a notice is sent. An empty field counts as 0. */
const limitFor = (context: Context, { setting }: Notice) =>
  Number(notificationsOf(context)[`${setting}_value`]);

/** Call this for each credit used. */
export function notifyOfCreditsLeft(context: Context, holding: Stored<ClientPackage>): void {
  // -1 stands for unlimited and must be ruled out before adding: -1 and 5 would otherwise be
  // announced as 4 credits.
  const [sessions, classes] = [packageCredits(holding, false), packageCredits(holding, true)];
  if (sessions === -1 || classes === -1 || findSpare(context, holding)) return;
  const left = sessions + classes;
  const what = `has ${counted(left, 'credit')} remaining${holding.renew ? RENEWS : ''}`;
  // The limit must be met exactly. With a limit of 2, the notice goes out on the step from 3 to 2
  // and not again at 1, so a skipped call can lose it.
  for (const notice of noticesOf('packages_out'))
    if (limitFor(context, notice) === left) notify(context, holding, notice, what);
}

/** Sends each notice once per expiry date. */
export function notifyOfExpiry(context: Context, holding: Stored<ClientPackage>): void {
  // An entry in `told` joins the setting and the expiry date, so a text message doesn't hold back
  // the email, and a changed expiry date makes the notices due again.
  const { expiry_date, told = [] } = holding;
  if (!expiry_date) return;
  // An empty or zero number of days means no expiry notice. With 7 days and an expiry date of
  // 2026-03-20, it is due from 2026-03-13. The comparison is `>=`, so a missed day is made up for
  // on the next call.
  const due = noticesOf('packages_out').filter(({ setting }) => {
    const days = Number(notificationsOf(context)[`${setting}_expiry_date`]);
    return (
      days && dayOf(addDays(context.now, days)) >= expiry_date && !told.includes(`${setting} ${expiry_date}`)
    );
  });
  if (!due.length) return;
  // From the expiry date on, it can't be used.
  const lastDay = format(subDays(dateOf(expiry_date), 1), 'd MMM yyyy');
  // Looks for a spare as of the expiry date, not today: one that has expired by then can't take
  // this package's place, so the renewal is still announced.
  const renews = holding.renew && !findSpare(context, holding, expiry_date);
  const what = `can be used until ${lastDay}${renews ? RENEWS : ''}`;
  for (const notice of due) notify(context, holding, notice, what);
  // Records each due notice, including any that `notify` held back because its setting is off.
  clientPackages(context).change(holding.id, {
    told: [...told, ...due.map(({ setting }) => `${setting} ${expiry_date}`)],
  });
}

/** Call this daily, as a period may have begun. */
export function notifyOfPeriods(
  context: Context,
  before: ClientMembership,
  holding: Stored<ClientMembership>,
): void {
  // Unlike the count below, this isn't compared with `before`, so calling it again for a finished
  // membership sends the notice again.
  if (holding.type === 'finished') return notifyOfEnd(context, holding);
  if (holding.unlimited_membership) return;
  const left = periodsLeft(holding);
  // A notice goes out only when the count reaches or passes its limit. With a limit of 2, going
  // from 3 to 2 sends it, and so does 3 to 1, but 2 to 2 doesn't. `before` must therefore be the
  // membership as it was before the update.
  for (const notice of noticesOf('memberships_out')) {
    const limit = limitFor(context, notice);
    if (left <= limit && limit < periodsLeft(before))
      notify(context, holding, notice, `has ${counted(left, 'period')} remaining`);
  }
}

/**
 * The period in progress has begun, so it isn't counted as remaining.
 */
const periodsLeft = ({ periods }: ClientMembership) => periods.filter(({ has_begun }) => !has_begun).length;
