import type { Context } from '../core/context.ts';
import type { Records } from '../core/kind.ts';
import { recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { payments } from '../finances/ledger.ts';
import type { Pause, PeriodState, Span } from './periods.ts';

// Requests about payment periods, both of memberships and of other recurring payments.

type Period = Span & { readonly id: string };

/** Finds a period by its id, with the membership or recurring payment that it belongs to. */
export function findPeriod<P extends Period, T extends { readonly periods: readonly P[] }>(
  context: Context,
  records: Records<T>,
  id: unknown,
): { readonly holding: Stored<T>; readonly period: T['periods'][number] } | null {
  const period_id = idOf(id);
  for (const { id, periods } of records(context).all()) {
    const period = periods.find((other) => other.id === period_id);
    if (period) return { holding: recordFor(context, records, id), period };
  }
  return null;
}

/** Without dates, the pause begins now and lasts until it is ended. */
export function pauseIn(request: Fields, periods: readonly Period[], today: string): Pause {
  if (!flag(request['set_pause_dates'])) return { pause_date_from: today, pause_date_to: null };
  const period = (name: string) => periods.find(({ id }) => id === idOf(request[name]));
  const from = request['pause_from_id'] === 'today' ? today : period('pause_from_id')?.from;
  const to = period('pause_to_id')?.to;
  if (!from || !to) throw refuse('Please choose when the pause begins and ends.');
  if (to <= from || to <= today) throw refuse('Pause to date must be greater than pause from date');
  return { pause_date_from: from < today ? today : from, pause_date_to: to };
}

/** The reply if nothing was collected and the period is unchanged. */
export const NOTHING_OWED = { success: 'Nothing is owed today', nothing_owed: 1 };

/** The reply after a payment was retried. */
export function retryReply(
  context: Context,
  { payment_id }: { readonly payment_id: string | null },
  { paid, failed }: PeriodState,
): object {
  if (failed) throw refuse('The payment was declined again.');
  const payment = payments(context).find(payment_id);
  // Nothing has been owed for some time, so the period counts as paid.
  if (!payment) return { ...NOTHING_OWED, nothing_owed: 0 };
  return { success: `${context.price(payment.amount)} ${paid ? 'has been paid' : 'is on its way'}` };
}
