import type { Context } from '../core/context.ts';
import { takenOf } from '../finances/falling-due.ts';
import type { Due } from '../finances/falling-due.ts';
import { payTypeFor } from '../finances/stored-ways.ts';
import { catchesUp, isSuspendedOn, suspensions, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { dueFor, isLinked, saveMembership } from '../packages/membership-periods.ts';
import { demandNoBookings } from '../packages/paid-credits.ts';
import { isPausedOn, owedFor } from '../packages/periods.ts';
import type { Pause, Span } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isCollected } from '../packages/records.ts';
import { endRecurring, recurringPayments } from './recurring-periods.ts';

/** All that takes payments by itself from what a client has stored. */
export function collectedFrom(context: Context, clientId: string) {
  const isTheirs = onAccountOf(context, clientId);
  return {
    recurring: recurringPayments(context).where((held) => isTheirs(held) && !held.is_over),
    memberships: clientMemberships(context).where((held) => isTheirs(held) && isLinked(held)),
    packages: clientPackages(context).where((held) => isTheirs(held) && isCollected(held)),
  };
}

/** What will be taken, earliest first. */
export function comingPayments(context: Context, clientId: string): Pick<Due, 'date' | 'amount'>[] {
  if (!payTypeFor(context, clientId)) return [];
  const { recurring, memberships, packages } = collectedFrom(context, clientId);
  /** What a suspension has held, on the day of the next payment. */
  const heldOf = <P extends Period>(held: Ahead<P>, schedule: string | null): P[] => {
    const next = ahead(held).find(({ from }) => !isSuspendedOn(context, clientId, schedule, from));
    if (!next || !catchesUp(context)) return [];
    return held.periods.filter(({ is_held }) => is_held).map((period) => ({ ...period, from: next.from }));
  };
  const dues: Due[] = [
    ...packages.flatMap(({ id: item_id, instalments }) => instalments.map((due) => ({ ...due, item_id }))),
    ...memberships.flatMap((held) => [
      ...ahead(held).map((period) => ({ ...dueFor(held, period), isWhole: true, adds: owedFor(period) })),
      ...heldOf(held, held.clientpay_recurring_payment_id).map((period) => ({
        ...dueFor(held, period),
        item_id: period.id,
      })),
    ]),
    ...recurring.flatMap((held) =>
      [...ahead(held), ...heldOf(held, held.id)]
        .filter(({ deleted }) => !deleted)
        .map(({ from: date, amount }) => ({ date, amount, schedule_id: held.id, isWhole: true })),
    ),
  ].sort((one, other) => one.date.localeCompare(other.date));
  const taken = takenOf(context, clientId, dues);
  return dues.map(({ date }, at) => ({ date, amount: taken[at] ?? 0 })).filter(({ amount }) => amount);
}

type Period = Span & { readonly has_begun: 0 | 1; readonly is_held?: 0 | 1 };
type Ahead<P extends Period> = Pause & { readonly periods: readonly P[] };

const ahead = <P extends Period>(held: Ahead<P>) =>
  held.periods.filter(({ from, has_begun }) => !has_begun && !isPausedOn(held, from));

/** What the client had stored is gone: from now on all of it is paid by hand. */
export function stopCollecting(context: Context, clientId: string): void {
  const { recurring, memberships, packages } = collectedFrom(context, clientId);
  const is_unsecured = context.isClient ? 1 : 0;
  if (is_unsecured) demandNoBookings(context, [...memberships, ...packages]);
  for (const held of recurring) endRecurring(context, held);
  for (const held of memberships)
    saveMembership(context, held, {
      clientpay_recurring_payment_id: null,
      was_collected: 1,
      is_unsecured,
    });
  // From another card the rest of a package is taken once the client has agreed.
  const isTheirs = onAccountOf(context, clientId);
  for (const { id } of clientPackages(context).where((held) => isTheirs(held) && held.instalments.length > 0))
    clientPackages(context).change(id, { was_collected: 1, is_unsecured });
  for (const { id } of suspensionsOf(context, clientId)) suspensions(context).remove(id);
}
