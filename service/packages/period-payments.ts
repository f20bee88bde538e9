import { subDays } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { hasFailed, isGivenUp, isPending, payments, received } from '../finances/ledger.ts';
import type { PaymentRequest } from '../finances/collect.ts';
import { hasReplaced } from '../finances/stored-payment-methods.ts';
import { collectsAfterSuspension } from '../finances/suspensions.ts';
import { amountsToCollect, collectDue } from './falling-due.ts';
import type { Due } from './falling-due.ts';
import type { PaymentState } from './periods.ts';
import type { PaymentPeriod } from './records.ts';

// How the periods of memberships and of other recurring payments are paid. A payment that was declined, or held by a
// suspension, stays open until it is collected, or nothing has been owed for a week.

type Payable = Pick<PaymentPeriod, 'payment_id' | 'has_failed' | 'is_held' | 'settled_since'>;

export function paymentOf(
  context: Context,
  { payment_id, has_failed }: Pick<Payable, 'payment_id' | 'has_failed'>,
): PaymentState {
  const payment = payments(context).find(payment_id);
  if (!payment) return has_failed ? 'failed' : null;
  if (isPending(payment)) return 'pending';
  return hasFailed(payment) ? 'failed' : received(payment) ? 'paid' : null;
}

/**
 * Collects what is due for a period. If nothing is owed for a declined payment, the period stays as it is for a week.
 * `restAfter` is called once a held payment was collected: it returns the period as it is still to be collected, or null
 * if nothing is left.
 */
export function collectPeriod<P extends Payable>(
  context: Context,
  period: P,
  due: Due,
  wanted: Omit<PaymentRequest, 'amount'>,
  restAfter: (collected: number) => P | null,
): P {
  const { amount, payment } = collectDue(context, due, wanted);
  if (amount === null) return { ...period, is_held: 1, settled_since: undefined };
  if (!amount) return withoutDebt(period, due.date);
  // The rest is collected once it is owed.
  const rest = period.is_held && payment && !hasFailed(payment) ? restAfter(amount) : null;
  return {
    ...(rest ?? period),
    payment_id: payment?.id ?? null,
    has_failed: payment && received(payment) ? 0 : 1,
    settled_since: undefined,
    is_held: rest ? 1 : 0,
  };
}

/** Days without debt after which an open payment counts as paid. Until then, cash may turn out to be for another item. */
const DAYS_OPEN = 7;

/** Whether nothing was owed for a week. What the client owes since then is for something else. */
export const isPaidForGood = (
  { settled_since }: { readonly settled_since?: string | null },
  today: string,
): boolean => Boolean(settled_since && settled_since <= dayOf(subDays(dateOf(today), DAYS_OPEN)));

/** Closes an open payment if nothing has been owed for a week. For a declined one, `withResult` updates since when. */
function withoutDebt<P extends Payable>(period: P, today: string): P {
  const { is_held, settled_since } = period;
  const isPaid = isPaidForGood(period, today);
  if (is_held) return { ...period, settled_since: settled_since ?? today, is_held: isPaid ? 0 : 1 };
  return isPaid ? { ...period, payment_id: null, has_failed: 0, settled_since: undefined } : period;
}

/**
 * Updates whether a period's payment has failed, and since when nothing has been owed for it. Runs daily, as banks reply
 * later, and debts can come and go.
 */
export function withResult<P extends Payable>(
  context: Context,
  clientId: string,
  period: P,
  dueFor: (period: P) => Omit<Due, 'date'>,
): P {
  const state = paymentOf(context, period);
  if (state !== 'failed') return state === 'paid' ? { ...period, has_failed: 0 } : period;
  const date = dayOf(context.now);
  const [amount] = amountsToCollect(context, clientId, [{ ...dueFor(period), date }]);
  const isSettled = amount === 0 || isPaidForGood(period, date);
  return { ...period, has_failed: 1, settled_since: isSettled ? (period.settled_since ?? date) : undefined };
}

/**
 * Whether a declined payment is collected again, as the client has stored another payment method since. The provider's own
 * retries come first. For instalments of packages, see `needsNewMethod` and `reopenInstalments`.
 */
export function isCollectedAgain(context: Context, clientId: string, period: Payable): boolean {
  const payment = payments(context).find(period.payment_id);
  return (
    payment !== undefined &&
    isGivenUp(payment) &&
    !isPaidForGood(period, dayOf(context.now)) &&
    hasReplaced(context, clientId, payment.method_id)
  );
}

/** Collects payments held by a suspension, on the day from `dayFor`. Store the returned periods. */
export function collectHeld<P extends Payable>(
  periods: readonly P[],
  dayFor: (period: P) => string | undefined,
  pay: (period: P, date: string) => P,
): P[] {
  return periods.map((period) => {
    const day = period.is_held && dayFor(period);
    return day ? pay(period, `${day} 00:00:00`) : period;
  });
}

type Begun = Pick<PaymentPeriod, 'from' | 'has_begun' | 'payment_id' | 'has_failed'>;

/** Returns the day on which a held payment is collected: that of the next payment collected since `before`. */
export function collectionDateFor(
  context: Context,
  before: readonly Begun[],
  periods: readonly Begun[],
): (period: Pick<Begun, 'from'>) => string | undefined {
  const isNew = ({ payment_id, has_failed }: Begun, index: number) =>
    !before[index]?.has_begun && (payment_id !== null || has_failed === 1);
  const collected = collectsAfterSuspension(context) ? periods.filter(isNew) : [];
  return ({ from }) => collected.find((next) => next.from > from)?.from;
}
