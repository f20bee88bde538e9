import { PaymentGatewayConstants } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { accountOf } from './whose-money.ts';

/** The days on which a debit provider takes nothing from a client. What the payments are for is charged all the same. */
export interface Suspension {
  readonly client_id: string;
  /** The one schedule that it holds for; without one it holds for all, also for those that begin later. */
  readonly schedule_id?: string;
  readonly from: string;
  /** The day on which payments go on; none while nobody knows. */
  readonly to: string | null;
  readonly fee: number;
  readonly fee_frequency?: string;
  /** How often it has been taken. Older suspensions lack it: their fees were only ever shown. */
  readonly fees_taken?: number;
  readonly note: string;
}

export const suspensions = (context: Context): Collection<Suspension> => context.collection('suspension');

export function suspensionsOf(context: Context, clientId: string): Stored<Suspension>[] {
  const account = accountOf(context, clientId);
  return suspensions(context).where(({ client_id }) => client_id === account);
}

export const holdsOn = (
  { schedule_id, from, to }: Suspension,
  scheduleId: string | null,
  day: string,
): boolean =>
  (schedule_id === undefined || schedule_id === scheduleId) && from <= day && (to === null || day < to);

/**
 * Debitsuccess takes what a suspension has held with the next payment that nothing holds, and says so before. Elsewhere it is
 * owed, and paid in another way.
 */
export const catchesUp = ({ business }: Context): boolean =>
  Boolean(business.payment_gateway?.includes(PaymentGatewayConstants.DEBITSUCCESS));

interface Period {
  readonly from: string;
  readonly has_begun: 0 | 1;
  readonly payment_id: string | null;
  readonly has_failed: 0 | 1;
}

/** With which of the payments that were taken since `before` goes what a suspension has held. */
export function catchUp(
  context: Context,
  before: readonly Period[],
  periods: readonly Period[],
): (held: Pick<Period, 'from'>) => string | undefined {
  const isNew = ({ payment_id, has_failed }: Period, at: number) =>
    !before[at]?.has_begun && (payment_id !== null || has_failed === 1);
  const taken = catchesUp(context) ? periods.filter(isNew) : [];
  return ({ from }) => taken.find((next) => next.from > from)?.from;
}

/** Takes what a suspension has held, on the day that `dayFor` gives it. */
export const payHeld = <P extends { readonly is_held?: 0 | 1 }>(
  periods: readonly P[],
  dayFor: (period: P) => string | undefined,
  pay: (period: P, date: string) => P,
): P[] =>
  periods.map((period) => {
    const day = period.is_held && dayFor(period);
    return day ? pay({ ...period, is_held: 0 }, `${day} 00:00:00`) : period;
  });

export function demandNoSuspension(context: Context, clientId: string, scheduleId: string | null): void {
  if (isSuspendedOn(context, clientId, scheduleId, dayOf(context.now)))
    throw refuse('These payments are suspended. Please end the suspension first.');
}

export const isSuspendedOn = (
  context: Context,
  clientId: string,
  scheduleId: string | null,
  day: string,
): boolean => suspensionsOf(context, clientId).some((held) => holdsOn(held, scheduleId, day));
