import type { Context } from '../core/context.ts';
import { isSuspendedOn, suspensions, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { isLinked, saveMembership } from '../packages/membership-periods.ts';
import { demandNoBookings } from '../packages/paid-credits.ts';
import { isPausedOn, takenFor } from '../packages/periods.ts';
import type { Instalment, Pause, Span } from '../packages/periods.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { NO_PAUSE, recurringPayments, saveRecurring } from './recurring-periods.ts';

/** All that takes payments by itself from what a client has stored. */
export function collectedFrom(context: Context, clientId: string) {
  const isTheirs = onAccountOf(context, clientId);
  return {
    recurring: recurringPayments(context).where((held) => isTheirs(held) && !held.is_over),
    memberships: clientMemberships(context).where((held) => isTheirs(held) && isLinked(held)),
    packages: clientPackages(context).where((held) => isTheirs(held) && held.instalments.length > 0),
  };
}

/** What will be taken, earliest first. */
export function comingPayments(context: Context, clientId: string): Instalment[] {
  const { recurring, memberships, packages } = collectedFrom(context, clientId);
  const isTaken = (scheduleId: string | null) => (period: Span) =>
    !isSuspendedOn(context, clientId, scheduleId, period.from);
  return [
    ...recurring.flatMap((held) =>
      ahead(held)
        .filter(isTaken(held.id))
        .map(({ from: date, amount, deleted }) => ({ date, amount: deleted ? 0 : amount })),
    ),
    ...memberships.flatMap((held) =>
      ahead(held)
        .filter(isTaken(held.clientpay_recurring_payment_id))
        .map((period) => ({ date: period.from, amount: takenFor(period) })),
    ),
    ...memberships.flatMap(({ periods }) =>
      periods.flatMap((period) =>
        period.take_on ? [{ date: period.take_on, amount: takenFor(period) }] : [],
      ),
    ),
    ...packages.flatMap(({ instalments }) => instalments),
  ]
    .filter(({ amount }) => amount)
    .sort((one, other) => one.date.localeCompare(other.date));
}

const ahead = <P extends Span & { readonly has_begun: 0 | 1 }>(
  held: Pause & { readonly periods: readonly P[] },
) => held.periods.filter(({ from, has_begun }) => !has_begun && !isPausedOn(held, from));

/** What the client had stored is gone: from now on all of it is paid by hand. */
export function stopCollecting(context: Context, clientId: string): void {
  const { recurring, memberships, packages } = collectedFrom(context, clientId);
  const is_unsecured = context.isClient ? 1 : 0;
  if (is_unsecured) demandNoBookings(context, memberships);
  for (const held of recurring) saveRecurring(context, held, { is_over: 1, ...NO_PAUSE });
  for (const held of memberships)
    saveMembership(context, held, {
      clientpay_recurring_payment_id: null,
      was_collected: 1,
      is_unsecured,
    });
  for (const { id } of packages) clientPackages(context).change(id, { instalments: [], is_unsecured });
  for (const { id } of suspensionsOf(context, clientId)) suspensions(context).remove(id);
}
