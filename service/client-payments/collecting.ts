import { addDays } from '../../src/app/core/records/plain-days.ts';
import { enumerated } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import { isPending, isReceived, payments } from '../finances/ledger.ts';
import { suspensions, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { isLinked, saveMembership } from '../packages/membership-periods.ts';
import { reopenInstalments } from '../packages/package-sale.ts';
import { requireNoBookings } from '../packages/paid-credits.ts';
import { clientMemberships, clientPackages, isInParts, isRunning, nameOf } from '../packages/records.ts';
import { isRenewedByCard } from '../packages/renewal.ts';
import { endRecurring, recurringPayments, saveRecurring } from './recurring-periods.ts';
import type { Recurring } from './recurring-periods.ts';

/** Everything that is collected automatically from a client's stored payment method. */
export function automaticPaymentsOf(context: Context, clientId: string) {
  const isTheirs = onAccountOf(context, clientId);
  return {
    recurring: recurringPayments(context).where((schedule) => isTheirs(schedule) && !schedule.is_over),
    memberships: clientMemberships(context).where((holding) => isTheirs(holding) && isLinked(holding)),
    packages: clientPackages(context).where((holding) => isTheirs(holding) && isInParts(holding)),
    renewals: clientPackages(context).where(
      (holding) => isTheirs(holding) && isRunning(holding) && isRenewedByCard(holding),
    ),
  };
}

/** Adds a recurring payment in place of the earlier ones: they end on the day before it starts, or on `lastDay`. */
export function replaceRecurring(context: Context, next: Recurring, lastDay?: string | null): void {
  const end_date = lastDay ?? addDays(next.start_date, -1);
  for (const earlier of automaticPaymentsOf(context, next.client_id).recurring)
    if (!earlier.end_date || earlier.end_date > end_date) saveRecurring(context, earlier, { end_date });
  const added = recurringPayments(context).add(next);
  saveRecurring(context, added, {});
}

/** After the payment method was removed, everything has to be paid by hand. */
export function stopCollecting(context: Context, clientId: string): void {
  const isTheirs = onAccountOf(context, clientId);
  // Declined payments aren't collected from another card, even if the bank only declines them later. Those for packages become
  // instalments again. For memberships, the client only agrees to later periods.
  const open = payments(context).where((payment) => isTheirs(payment) && !isReceived(payment));
  for (const { id } of open) payments(context).change(id, { retry_on: null, method_id: null });
  reopenInstalments(context);
  const { recurring, memberships, packages } = automaticPaymentsOf(context, clientId);
  const is_unsecured = context.isClient ? 1 : 0;
  for (const schedule of recurring) endRecurring(context, schedule);
  for (const holding of memberships)
    saveMembership(context, holding, {
      clientpay_recurring_payment_id: null,
      was_collected: 1,
      is_unsecured,
    });
  // The rest of a package is only taken from another card with the client's consent.
  for (const { id } of clientPackages(context).where(
    (holding) => isTheirs(holding) && holding.instalments.length > 0,
  ))
    clientPackages(context).change(id, { was_collected: 1, is_unsecured });
  // That includes a last payment that is still on its way, if the bank declines it.
  for (const { item_id } of open.filter(isPending)) {
    const holding = clientPackages(context).find(item_id);
    if (holding) clientPackages(context).change(holding.id, { was_collected: 1 });
  }
  for (const { id } of suspensionsOf(context, clientId)) suspensions(context).remove(id);
  if (!is_unsecured) return;
  // Checked last, because without a payment method all instalments are owed at once.
  requireNoBookings(context, [...memberships, ...packages]);
  const stopped = [...recurring.map(({ name }) => name), ...[...memberships, ...packages].map(nameOf)];
  if (stopped.length)
    notifyTrainers(context, 'email_pts_notification_failed_reccurring_payment', {
      subject: `${fullName(context.clients.get(clientId))} has removed their payment method`,
      text: `No longer paid automatically: ${enumerated(stopped)}`,
      clients: [clientId],
    });
}
