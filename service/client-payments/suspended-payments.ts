import { addDays } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { addCharge, charges } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { collectRecurring } from '../finances/collect.ts';
import { collectsAfterSuspension, isSuspendedOn, suspensions } from '../finances/suspensions.ts';
import type { Suspension } from '../finances/suspensions.ts';
import { payPeriod } from '../packages/membership-periods.ts';
import { collectHeld } from '../packages/period-payments.ts';
import { isPausedOn, spansBefore } from '../packages/periods.ts';
import { clientMemberships, isRunning } from '../packages/records.ts';
import { automaticPaymentsOf } from './collecting.ts';
import { hasStrandedPayments, payRecurring, recurringPayments } from './recurring-periods.ts';

const { WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, WEEK4_NUM_TYPE, MONTHLY_NUM_TYPE } = RepeatTypes;

/** The providers' names for how often a fee is charged. With any other name, it is charged once. */
const FREQUENCIES = new Map<string, string>(
  Object.entries({
    Weekly: WEEKLY_NUM_TYPE,
    Fortnightly: FORTNIGHT_NUM_TYPE,
    FourWeekly: WEEK4_NUM_TYPE,
    Monthly: MONTHLY_NUM_TYPE,
  }),
);
/** Charged as often as the suspended payments. */
const WITH_EACH_PAYMENT = 'Ongoing';
const FEE = 'Suspension fee';

/** How often the client's suspended payments would have been collected. */
function cycleOf(context: Context, clientId: string): string {
  const { recurring, memberships } = automaticPaymentsOf(context, clientId);
  return (recurring.at(-1) ?? memberships.at(-1))?.term_period ?? MONTHLY_NUM_TYPE;
}

/** The days until today on which the fee of a suspension falls due. */
function feeDays(context: Context, { client_id, from, to, fee_frequency = '' }: Suspension): string[] {
  const tomorrow = dayOf(addDays(context.now, 1));
  const end = to !== null && to < tomorrow ? to : tomorrow;
  const period =
    fee_frequency === WITH_EACH_PAYMENT ? cycleOf(context, client_id) : FREQUENCIES.get(fee_frequency);
  const days = spansBefore(from, period ?? MONTHLY_NUM_TYPE, end).map((span) => span.from);
  return period ? days : days.slice(0, 1);
}

/** Whether a client still has regular payments, automatic or by hand. */
function paysRegularly(context: Context, clientId: string): boolean {
  const isTheirs = onAccountOf(context, clientId);
  return (
    Object.values(automaticPaymentsOf(context, clientId)).some((all) => all.length > 0) ||
    clientMemberships(context).where((holding) => isTheirs(holding) && isRunning(holding)).length > 0
  );
}

/**
 * Charges and collects suspension fees, only once a day even if a suspension is removed and added again. They end with the
 * client's payments, such as when a membership is cancelled.
 */
export function collectFees(context: Context): void {
  for (const suspension of suspensions(context).where(({ fee }) => fee > 0)) {
    const { id, client_id, fee: amount, fees_taken = 0 } = suspension;
    const days = feeDays(context, suspension).slice(fees_taken);
    for (const day of paysRegularly(context, client_id) ? days : []) {
      const due = { client_id, date: `${day} 00:00:00`, amount, category_id: '' };
      const isFee = (charge: Charge) =>
        charge.is_suspension_fee === 1 && charge.client_id === client_id && charge.date === due.date;
      if (charges(context).where(isFee).length) continue;
      addCharge(context, { ...due, description: FEE, is_suspension_fee: 1 });
      collectRecurring(context, { ...due, notes: FEE });
    }
    if (days.length) suspensions(context).change(id, { fees_taken: fees_taken + days.length });
  }
}

/** Whether a recurring payment will be collected from a client. Skipped and paused periods collect nothing. */
const hasUpcomingPayment = (context: Context, clientId: string): boolean =>
  automaticPaymentsOf(context, clientId).recurring.some((schedule) =>
    schedule.periods.some(
      ({ from, has_begun, deleted }) => !has_begun && !deleted && !isPausedOn(schedule, from),
    ),
  );

/** Collects payments that a suspension has held and that can't be collected with a later payment. */
export function collectStrandedPayments(context: Context): void {
  if (!collectsAfterSuspension(context)) return;
  const today = dayOf(context.now);
  for (const holding of clientMemberships(context).where(hasStrandedPayments)) {
    const { client_id, type, clientpay_recurring_payment_id: schedule } = holding;
    if (type === 'cancelled' || schedule === null || isSuspendedOn(context, client_id, schedule, today))
      continue;
    const periods = collectHeld(
      holding.periods,
      () => today,
      (period, date) => payPeriod(context, holding, period, date),
    );
    clientMemberships(context).change(holding.id, { periods });
  }
  for (const schedule of recurringPayments(context).where(hasStrandedPayments)) {
    const { id, client_id } = schedule;
    if (hasUpcomingPayment(context, client_id) || isSuspendedOn(context, client_id, id, today)) continue;
    const periods = collectHeld(
      schedule.periods,
      () => today,
      (period, date) => payRecurring(context, schedule, period, date),
    );
    recurringPayments(context).change(id, { periods });
  }
}
