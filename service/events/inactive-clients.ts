import { subDays } from 'date-fns';
import { counted } from '../../src/app/core/records/texts.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { accounts } from '../finances/account-of.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { notificationsOf, trainersToNotify } from '../settings/notifications.ts';
import { events } from './event-record.ts';

const NOTICE = 'email_pts_notification_client_inactive';
/** The clients already reported, each with their last booking, so that each break is reported only once. */
const NOBODY: { readonly told: readonly string[] } = { told: [] };

/**
 * Reports active clients who haven't had a booking for the chosen number of days and have none ahead. The bookings of a
 * family also count for its master account.
 */
function reportInactive(context: Context): void {
  const days = Number(notificationsOf(context)[`${NOTICE}_days`]);
  if (!days || !trainersToNotify(context, NOTICE).length) return;
  const last = new Map<string, string>();
  const accountFor = accounts(context);
  for (const { bookings, cancelled, date } of events(context).all()) {
    if (cancelled) continue;
    for (const booking of bookings)
      for (const id of [booking.client_id, accountFor(booking)])
        if (date > (last.get(id) ?? '')) last.set(id, date);
  }
  const limit = timeOf(subDays(context.now, days));
  const inactive = context.clients
    .where(({ status }) => status === 'active')
    .map(({ id, created_date }) => ({ id, since: last.get(id) ?? created_date }))
    .filter(({ since }) => since <= limit);
  const keyOf = ({ id, since }: (typeof inactive)[number]) => `${id} ${since}`;
  const { told } = context.setting('inactive_clients', NOBODY);
  const clients = inactive.filter((client) => !told.includes(keyOf(client))).map(({ id }) => id);
  if (!clients.length) return;
  const text = `No booking for ${counted(days, 'day')} or more, and nothing booked:`;
  notifyTrainers(context, NOTICE, { subject: 'Clients without bookings', text, clients });
  context.saveSetting('inactive_clients', { told: inactive.map(keyOf) });
}

export const inactiveClients: Area = { codes: {}, daily: reportInactive };
