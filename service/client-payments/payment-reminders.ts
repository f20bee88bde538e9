import { format } from 'date-fns';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { reminderTimes } from '../messaging/reminder-times.ts';
import { send } from '../messaging/send.ts';
import { upcomingPayments } from './upcoming-payments.ts';

/** Reminds clients of payments that will be collected automatically. */
function remind(context: Context, since: Date): void {
  const now = context.now;
  const timeFor = reminderTimes(context, 'payment');
  for (const client of context.clients.where((one) => Boolean(one.force_clientpay_type)))
    for (const { amount, date } of upcomingPayments(context, client.id)) {
      const day = format(dateOf(date), 'd MMM yyyy');
      for (const type of ['email', 'sms'] as const) {
        const time = timeFor(client.id, type, dateOf(date));
        if (!time || time <= since || time > now) continue;
        const text = `${context.price(amount)} will be taken from your stored payment method on ${day}.`;
        send(
          context,
          client,
          { type, subject: `Your payment on ${day}`, text },
          { topic: 'payment', isTimed: true },
        );
      }
    }
}

export const paymentReminders: Area = { codes: {}, runScheduled: remind };
