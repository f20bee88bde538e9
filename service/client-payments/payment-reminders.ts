/*
 * A scheduled run goes through the clients with a stored payment type, takes their upcoming
 * payments, and sends a message by email and by SMS for each one whose reminder is due since the
 * given time.
 */
import { format } from 'date-fns';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { typeToCollect } from '../finances/stored-payment-methods.ts';
import { dueReminders } from '../messaging/reminder-times.ts';
import { send } from '../messaging/send.ts';
import { upcomingPayments } from './upcoming-payments.ts';

/** Reminds clients of payments that will be collected automatically. */
function remind(context: Context, since: Date): void {
  const isDue = dueReminders(context, 'payment', since);
  for (const client of context.clients.where((one) => Boolean(one.force_clientpay_type)))
    for (const { amount, date, has_failed } of upcomingPayments(context, client.id)) {
      // A declined card is tried again every day, and the client already knows.
      if (has_failed && !typeToCollect(context, client.id)) continue;
      const day = format(dateOf(date), 'd MMM yyyy');
      for (const type of ['email', 'sms'] as const) {
        // Asked for each type separately, so an email can be due when a text message isn't, and
        // the other way round.
        if (!isDue(client.id, type, dateOf(date))) continue;
        const text = `${context.price(amount)} will be taken from your stored payment method on ${day}.`;
        send(
          context,
          client,
          { type, subject: `Your payment on ${day}`, text },
          { topic: 'payment', isReminder: true },
        );
      }
    }
}

/**
 * There are no codes to handle here: the reminders are sent only by the scheduled run.
 */
export const paymentReminders: Area = { codes: {}, runScheduled: remind };
