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
