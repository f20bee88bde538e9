import { PaymentGatewayConstants } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { isConnected } from '../settings/provider-options.ts';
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
  /** How many times the fee was charged. */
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
export const collectsAfterSuspension = (context: Context): boolean =>
  isConnected(context, PaymentGatewayConstants.DEBITSUCCESS);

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
