import { subDays } from 'date-fns';
import { PaymentGatewayConstants } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { accountOf } from './account-of.ts';

/** While suspended, a client's debit provider takes no payments. The client is still charged for items. */
export interface Suspension {
  readonly client_id: string;
  /** The suspended schedule. If missing, all schedules are suspended, including future ones. */
  readonly schedule_id?: string;
  readonly from: string;
  /** The day on which payments resume. Null if not known yet. */
  readonly to: string | null;
  readonly fee: number;
  readonly fee_frequency?: string;
  /** How often the fee was charged. */
  readonly fees_taken?: number;
  readonly note: string;
  /** Removed from the list after its end. Payments that it suspended are still not collected. */
  readonly is_removed?: 1;
}

export const suspensions = (context: Context): Collection<Suspension> => context.collection('suspension');

export function suspensionsOf(context: Context, clientId: string): Stored<Suspension>[] {
  const account = accountOf(context, clientId);
  return suspensions(context).where(({ client_id }) => client_id === account);
}

export const coversDay = (
  { schedule_id, from, to }: Suspension,
  scheduleId: string | null,
  day: string,
): boolean =>
  (schedule_id === undefined || schedule_id === scheduleId) && from <= day && (to === null || day < to);

/**
 * After a suspension, Debitsuccess collects what is owed for that time with the next payment. If the
 * suspension is removed early, it collects all suspended payments. With other providers, the client has to
 * pay in another way.
 */
export const collectsAfterSuspension = ({ business }: Context): boolean =>
  Boolean(business.payment_gateway?.includes(PaymentGatewayConstants.DEBITSUCCESS));

interface Period {
  readonly from: string;
  readonly has_begun: 0 | 1;
  readonly payment_id: string | null;
  readonly has_failed: 0 | 1;
  readonly settled_since?: string;
}

/** The date on which a suspended payment is collected: with the next payment taken since `before`. */
export function collectionDateFor(
  context: Context,
  before: readonly Period[],
  periods: readonly Period[],
): (period: Pick<Period, 'from'>) => string | undefined {
  const isNew = ({ payment_id, has_failed }: Period, index: number) =>
    !before[index]?.has_begun && (payment_id !== null || has_failed === 1);
  const taken = collectsAfterSuspension(context) ? periods.filter(isNew) : [];
  return ({ from }) => taken.find((next) => next.from > from)?.from;
}

/**
 * Days without debt after which an open payment counts as paid. Until then, cash may turn out to be for
 * another item.
 */
const DAYS_OPEN = 7;

export const isPaidForGood = (settledSince: string, today: string): boolean =>
  settledSince <= dayOf(subDays(dateOf(today), DAYS_OPEN));

/**
 * Call this if a failed period is retried by hand but nothing is owed. After a week without debt, it no longer
 * counts as failed.
 */
export const clearOldFailure = <P extends Period>(period: P, today: string): P =>
  period.settled_since && isPaidForGood(period.settled_since, today)
    ? { ...period, payment_id: null, has_failed: 0, settled_since: undefined }
    : period;

/**
 * Collects payments held by a suspension, on the day from `dayFor`. While nothing is owed, `pay` returns the
 * period as it is, and the payment stays held.
 */
export const collectSuspended = <P extends { readonly is_held?: 0 | 1; readonly settled_since?: string }>(
  periods: readonly P[],
  dayFor: (period: P) => string | undefined,
  pay: (period: P, date: string) => P,
): P[] =>
  periods.map((period) => {
    const day = period.is_held && dayFor(period);
    if (!day) return period;
    const paid = pay(period, `${day} 00:00:00`);
    if (paid !== period) return { ...paid, settled_since: undefined };
    const { settled_since = day } = period;
    return { ...period, settled_since, is_held: isPaidForGood(settled_since, day) ? 0 : 1 };
  });

export function requireNoSuspension(context: Context, clientId: string, scheduleId: string | null): void {
  if (isSuspendedOn(context, clientId, scheduleId, dayOf(context.now)))
    throw refuse('These payments are suspended. Please end the suspension first.');
}

export const isSuspendedOn = (
  context: Context,
  clientId: string,
  scheduleId: string | null,
  day: string,
): boolean => suspensionsOf(context, clientId).some((suspension) => coversDay(suspension, scheduleId, day));
