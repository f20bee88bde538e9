/*
 * Handles recurring payments through Debitsuccess and their suspensions. A client's schedules come
 * from two sources, memberships that are collected automatically and other recurring payments, and
 * are merged into one list for display. A suspension with a schedule_id stops that one schedule,
 * while one without it applies to the client and may carry a fee. Periods are stored with the day
 * after their last day, so one day is subtracted wherever an end is shown. Most handlers first
 * look up the payer and their payment method, then check the input, and change the store last.
 */
import {
  scheduleErrors,
  suspensionErrors,
} from '../../src/app/client-payments/debitsuccess/debit-schedules.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { roundMoney } from '../../src/app/core/records/money.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import { automaticPaymentsOf, replaceRecurring } from '../client-payments/collecting.ts';
import { newRecurring, saveRecurring, termsIn } from '../client-payments/recurring-periods.ts';
import type { Recurring } from '../client-payments/recurring-periods.ts';
import type { Handler } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { dayOf, dayText, earliestToday, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseDay, requireNotPast, parsePeriod, parseTerm } from '../core/terms.ts';
import { flag, idOf, moneyOf, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { categoryIn } from '../finances/fields.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { requestedPayer, paymentMethodsOf, paymentMethods } from '../finances/stored-payment-methods.ts';
import { isSuspendedOn, suspensions, suspensionsOf } from '../finances/suspensions.ts';
import type { Suspension } from '../finances/suspensions.ts';
import { endOf } from '../packages/credits.ts';
import { isPausedOn } from '../packages/periods.ts';
import type { Pause } from '../packages/periods.ts';
import { paymentCategories } from '../settings/lists.ts';

/**
 * Undefined for a code that isn't among the repeat types.
 */
const frequencyOf = (code: string) => RepeatTypes.REPEAT_TYPES.find(({ id }) => id === code)?.rolloverTitle;
/**
 * Numbers the rows from 1, so two rows become the keys 1 and 2, and no rows give an empty object.
 * Integer keys are enumerated in ascending order, which keeps the order of the rows.
 */
const keyedByNumber = (rows: readonly object[]) => Object.fromEntries(rows.map((row, at) => [at + 1, row]));

/** Null if the payments continue until cancelled. */
const lastDayOf = ({ term_count, periods }: Recurring) =>
  term_count ? addDays(periods.at(-1)?.to ?? '', -1) : null;

/** The payment category for the client's recurring payments. */
const categoryOf = (context: Context, clientId: string) =>
  text(paymentMethodsOf(context, clientId, Gateway.DEBITSUCCESS)[0]?.extra['category']);

/** The client's memberships that are collected automatically, followed by their other recurring payments. */
function schedulesOf(context: Context, clientId: string) {
  // Each schedule is judged for this one day. It counts as active if it has started and is neither
  // paused nor suspended then, so a schedule that starts tomorrow is still inactive.
  const today = dayOf(context.now);
  const { memberships, recurring } = automaticPaymentsOf(context, clientId);
  const scheduleOf = (
    schedule: Pause & Pick<Recurring, 'start_date' | 'term_period'>,
    ds_id: string | null,
  ) => ({
    ds_id,
    payment_frequency: frequencyOf(schedule.term_period),
    is_active_today: flag(
      schedule.start_date <= today &&
        !isPausedOn(schedule, today) &&
        !isSuspendedOn(context, clientId, ds_id, today),
    ),
    start_date: dayText(schedule.start_date),
  });
  return [
    ...memberships.map((holding) => {
      // The first day that is no longer covered. If this is 2026-08-01, the client sees
      // 2026-07-31. Without an end, the empty value is passed on instead of being calculated with.
      const dayAfter = endOf(holding);
      return {
        ...scheduleOf(holding, holding.clientpay_recurring_payment_id),
        has_connected_membership: 1,
        membership_minimal_term: holding.minimal_term ? counted(holding.minimal_term, 'month') : '',
        membership_client_id: holding.id,
        end_date: dayText(dayAfter && addDays(dayAfter, -1)),
        installment: holding.owing,
      };
    }),
    ...recurring.map((schedule) => ({
      ...scheduleOf(schedule, schedule.id),
      has_connected_membership: 0,
      membership_minimal_term: '',
      end_date: dayText(schedule.end_date ?? lastDayOf(schedule)),
      installment: schedule.amount,
    })),
  ];
}

/** The client's recurring payments and their suspensions. */
export function collectedByDebitsuccess(context: Context, clientId: string): object {
  // Built once, as the suspensions below are matched against the same list, first to decide
  // whether they are shown and then for their amounts.
  const schedules = schedulesOf(context, clientId);
  const scheduleFor = ({ schedule_id }: Suspension) => schedules.find(({ ds_id }) => ds_id === schedule_id);
  // If a suspension is for one schedule, it ends with that.
  const shown = suspensionsOf(context, clientId).filter(
    (suspension) => !suspension.is_removed && (!suspension.schedule_id || scheduleFor(suspension)),
  );
  const category = categoryOf(context, clientId);
  // The installment of a suspension is the amount of its schedule, or its own fee if it isn't tied
  // to one. An open suspension has an empty end date, and one stored until 2026-04-29 is shown as
  // ending on 2026-04-28.
  return {
    ds_schedules: keyedByNumber(schedules),
    ds_suspensions: keyedByNumber(
      shown.map((suspension) => ({
        ds_id: suspension.id,
        start_date: dayText(suspension.from),
        end_date: suspension.to ? dayText(addDays(suspension.to, -1)) : '',
        installment: scheduleFor(suspension)?.installment ?? suspension.fee,
      })),
    ),
    ds_susp_notes: Object.fromEntries(shown.map(({ id, note }) => [id, note])),
    payment_category_id: category,
    payment_category_name: paymentCategories(context).find(category)?.name ?? '',
    has_membership_connected: flag(schedules.some((schedule) => schedule.has_connected_membership)),
  };
}

/** The client of a request and their payment method. Rejects the request if they have none. */
function payerWithMethod(request: Fields, context: Context) {
  const { id: client } = requestedPayer(context, request);
  // The first method counts if there are several. The handlers that use this function therefore do
  // nothing for a client without a Debitsuccess method.
  const [method] = paymentMethodsOf(context, client, Gateway.DEBITSUCCESS);
  if (!method) throw refuse('There is no payment method.');
  return { client, method };
}

/**
 * Turns missing or malformed days into null, so that the form's own checks can report them
 * together with the other fields.
 */
const dayOrNull = (value: unknown) => (isDay(value) ? value : null);

/**
 * Reports the first error in the order of the record's keys. Entries that are false or empty count
 * as passed.
 */
function requireNoErrors(errors: Readonly<Record<string, string | false>>): void {
  const error = Object.values(errors).find(Boolean);
  if (error) throw refuse(error);
}

export const saveCategory: Handler = (request, context) => {
  const { client, method } = payerWithMethod(request, context);
  const category = categoryIn(request['payment_category_id'], context);
  // The other extra values must be copied along, as the change replaces the whole object. Without
  // the spread, saving a category would drop the start day and the entered contact fields.
  paymentMethods(context).change(method.id, { extra: { ...method.extra, category } });
  // New schedules read the category from the payment method, but existing ones hold their own
  // copy, so it is updated in each of them. Memberships are left as they are.
  for (const schedule of automaticPaymentsOf(context, client).recurring)
    saveRecurring(context, schedule, { category_id: category });
};

type Terms = Pick<Recurring, 'start_date' | 'term_count' | 'term_period' | 'amount'>;

/**
 * Takes the category from the stored payment method, so callers don't pass one. The previous end
 * day is handed on to the replacement of the older schedules and may be missing.
 */
function addRecurring(context: Context, client_id: string, terms: Terms, previousEnd?: string | null): void {
  const category_id = categoryOf(context, client_id);
  const values = newRecurring({ client_id, name: 'Recurring payment', ...terms, category_id });
  replaceRecurring(context, values, previousEnd);
}

/** Sets up the recurring payments that are entered together with the payment method. */
export function setUpPayments(request: Fields, context: Context, client: string): void {
  // The right is checked here because the request that stores a payment method is also open to
  // people who may not take money. Removing this line would let them start collecting.
  context.requireRight(TAKES_MONEY);
  const start_date = requireNotPast(parseDay(request['payment_start_date']), context);
  addRecurring(context, client, { start_date, ...termsIn(request) });
}

/** Adds a schedule in place of the previous ones. */
export const addSchedule: Handler = (request, context) => {
  const { client } = payerWithMethod(request, context);
  const [start, previousEnd] = [
    dayOrNull(request['MinimumEffectiveDate']),
    dayOrNull(request['PreviousScheduleEndDate']),
  ];
  const amount = numberOf(request['Installment']);
  // Must run before the next line, which turns a missing start into an empty string and so hides
  // that no day was entered.
  requireNoErrors(scheduleErrors({ start, amount, previousEnd }, earliestToday(context.now)));
  const start_date = start ?? '';
  const term_period = parsePeriod(request['PaymentFrequency']);
  // A term count of 0 means that the payments continue until cancelled, as lastDayOf then finds no
  // last day.
  const terms = { start_date, term_count: 0, term_period, amount: roundMoney(amount) };
  addRecurring(context, client, terms, previousEnd);
  return { success: { success: 1 } };
};

/** Suspends a schedule until the suspension is removed. */
export const suspendSchedule: Handler = (request, context) => {
  const { client } = payerWithMethod(request, context);
  const schedule_id = idOf(request['ds_schedule_id']) ?? '';
  const { recurring, memberships } = automaticPaymentsOf(context, client);
  // Only this client's own schedules are searched, so the id of another client's schedule is
  // refused too. A membership is recognised by the id of its recurring payment, not by its own id.
  const isKnown =
    recurring.some(({ id }) => id === schedule_id) ||
    memberships.some((holding) => holding.clientpay_recurring_payment_id === schedule_id);
  if (!isKnown) throw refuse('This schedule no longer exists.');
  // A repeated request succeeds without adding a second suspension. These suspensions have no end,
  // so removeSuspension deletes them instead of marking them, and the schedule can be suspended
  // again later.
  if (suspensionsOf(context, client).some((other) => other.schedule_id === schedule_id)) return;
  const from = dayOf(context.now);
  suspensions(context).add({ client_id: client, schedule_id, from, to: null, fee: 0, note: '' });
};

/** The day after this number of payments of the latest schedule. */
function endOfCycles(context: Context, client: string, from: string, cycles: number): string {
  const { recurring, memberships } = automaticPaymentsOf(context, client);
  const own = recurring.at(-1);
  // The period code is used as a number of days. Two cycles of "7" from 2026-04-15 give
  // 2026-04-29, and one cycle of "30" from 2026-08-01 gives 2026-08-31. That day is the first one
  // that is collected again.
  if (own) return addDays(from, Number(own.term_period) * cycles);
  // Without a recurring payment of their own, the latest membership sets the length of a cycle. A
  // client with neither gets weekly cycles.
  return daysLater(from, memberships.at(-1)?.term_period ?? RepeatTypes.WEEKLY_NUM_TYPE, cycles);
}

export const addSuspension: Handler = (request, context) => {
  const { client } = payerWithMethod(request, context);
  const start = dayOrNull(request['effective_date']);
  const paymentCycles = Boolean(flag(request['ds_suspension_cycle_mode']));
  const cycles = numberOf(request['NumberOfPaymentCycles']);
  // Has to precede the calculation of the end, which would otherwise start from an empty day or
  // use an unchecked number of cycles.
  requireNoErrors(suspensionErrors({ start, paymentCycles, cycles }, earliestToday(context.now)));
  const from = start ?? '';
  // Null leaves the suspension open until somebody removes it.
  const to = paymentCycles ? endOfCycles(context, client, from, parseTerm(cycles)) : null;
  const fee = moneyOf(request['susp_fee']);
  const isRepeated = suspensionsOf(context, client).some(
    (suspension) =>
      !suspension.schedule_id && suspension.from === from && suspension.to === to && suspension.fee === fee,
  );
  // A repeated request: the reply to the first one was lost. Don't charge the fee twice.
  if (isRepeated) return;
  const fee_frequency = text(request['SuspensionFeeFrequency']);
  // Stored without a schedule_id, which makes it apply to the client instead of one schedule. The
  // count of fees taken starts at 0.
  suspensions(context).add({ client_id: client, from, to, fee, fee_frequency, fees_taken: 0, note: '' });
};

/** Undefined if the suspension has already been removed. */
function requestedSuspension(request: Fields, context: Context): Stored<Suspension> | undefined {
  const { client } = payerWithMethod(request, context);
  // The field is called ds_schedule_id but holds the id of a suspension here, as listed under
  // ds_id. In suspendSchedule, the same field holds the id of a schedule.
  const suspension = suspensions(context).find(idOf(request['ds_schedule_id']));
  if (suspension && suspension.client_id !== client) throw refuse(NOT_ALLOWED);
  return suspension;
}

export const noteSuspension: Handler = (request, context) => {
  const suspension = requestedSuspension(request, context);
  // Refused, unlike a repeated removal, because the entered note would be lost without anyone
  // noticing.
  if (!suspension) throw refuse('This suspension no longer exists.');
  suspensions(context).change(suspension.id, { note: text(request['note']) });
};

/** As the app warns, removing a suspension early collects all missed payments with the next one. */
export const removeSuspension: Handler = (request, context) => {
  const suspension = requestedSuspension(request, context);
  if (!suspension) return;
  // The stored end is the first day after the suspension, so one that ends today is already over.
  // With an end of 2026-04-29, a removal on that day keeps the record and hides it from the list,
  // while a removal on 2026-04-28 deletes it. An open suspension is deleted whenever it is
  // removed.
  if (suspension.to !== null && suspension.to <= dayOf(context.now))
    suspensions(context).change(suspension.id, { is_removed: 1 });
  else suspensions(context).remove(suspension.id);
};
