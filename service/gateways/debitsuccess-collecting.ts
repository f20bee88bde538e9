import { format, subDays } from 'date-fns';
import {
  faultsOfSchedule,
  faultsOfSuspension,
} from '../../src/app/client-payments/debitsuccess/collecting.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { roundMoney } from '../../src/app/core/records/money.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { flag, idOf, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn, categoryIn } from '../finances/fields.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { NO_PAUSE, recurringPayments, saveRecurring } from '../finances/recurring-periods.ts';
import type { Recurring } from '../finances/recurring-periods.ts';
import { endOf } from '../packages/credits.ts';
import { daysLater, isPausedOn } from '../packages/periods.ts';
import type { Pause } from '../packages/periods.ts';
import { clientMemberships, isRunning } from '../packages/records.ts';
import { dayIn, periodIn, termIn } from '../packages/sale.ts';
import { payerAsked, waysOf, waysToPay } from './ways-to-pay.ts';

interface Suspension {
  readonly client_id: string;
  readonly from: string;
  /** The day on which payments go on; none while nobody knows. */
  readonly to: string | null;
  readonly fee: number;
  readonly note: string;
}

const suspensions = (context: Context): Collection<Suspension> =>
  context.collection('debitsuccess_suspension');

const suspensionsOf = (context: Context, clientId: string) =>
  suspensions(context).where(({ client_id }) => client_id === clientId);

/** With the way to pay goes all that was said of it. */
export function forgetSuspensions(context: Context, clientId: string): void {
  for (const { id } of suspensionsOf(context, clientId)) suspensions(context).remove(id);
}

const written = (day: string | null | undefined) => (day ? format(dateOf(day), 'dd MMM yyyy') : '');
const dayBefore = (day: string) => dayOf(subDays(dateOf(day), 1));
const frequencyOf = (code: string) => RepeatTypes.REPEAT_TYPES.find(({ id }) => id === code)?.rolloverTitle;
const numbered = (rows: readonly object[]) => Object.fromEntries(rows.map((row, at) => [at + 1, row]));

const ownSchedules = (context: Context, clientId: string) =>
  recurringPayments(context).where(({ client_id, is_over }) => client_id === clientId && !is_over);

/** What is taken again and again, memberships first, and when nothing is taken. */
export function collectedByDebitsuccess(context: Context, clientId: string): object {
  const today = dayOf(context.now);
  const memberships = clientMemberships(context)
    .where((held) => held.client_id === clientId && isRunning(held))
    .filter(({ clientpay_recurring_payment_id }) => clientpay_recurring_payment_id)
    .map((held) => ({
      ds_id: held.clientpay_recurring_payment_id,
      payment_frequency: frequencyOf(held.term_period),
      is_active_today: flag(held.start_date <= today),
      has_connected_membership: 1,
      membership_minimal_term: held.minimal_term ? String(held.minimal_term) : '',
      membership_client_id: held.id,
      start_date: written(held.start_date),
      end_date: written(endOf(held)),
      installment: held.owing,
    }));
  const own = ownSchedules(context, clientId).map((held) => ({
    ds_id: held.id,
    payment_frequency: frequencyOf(held.term_period),
    is_active_today: flag(held.start_date <= today && !isPausedOn(held, today)),
    has_connected_membership: 0,
    membership_minimal_term: '',
    start_date: written(held.start_date),
    end_date: written(held.end_date),
    installment: held.amount,
  }));
  const paused = suspensionsOf(context, clientId);
  return {
    ds_schedules: numbered([...memberships, ...own]),
    ds_suspensions: numbered(
      paused.map(({ id, from, to, fee }) => ({
        ds_id: id,
        start_date: written(from),
        end_date: to ? written(dayBefore(to)) : '',
        installment: fee,
      })),
    ),
    ds_susp_notes: Object.fromEntries(paused.map(({ id, note }) => [id, note])),
    payment_category_id: waysOf(context, clientId, Gateway.DEBITSUCCESS)[0]?.extra['category'] ?? '',
    has_membership_connected: flag(memberships.length),
  };
}

/** Nothing is set up for a client who has given no way to pay. */
function wayAsked(request: Fields, context: Context) {
  const { id: client } = payerAsked(context, request);
  const [way] = waysOf(context, client, Gateway.DEBITSUCCESS);
  if (!way) throw refuse('There is no payment method.');
  return { client, way };
}

const anyDay = (value: unknown) => (isDay(value) ? value : null);

function demand(faults: Readonly<Record<string, string | false>>): void {
  const fault = Object.values(faults).find(Boolean);
  if (fault) throw refuse(fault);
}

export const saveCategory: Handler = (request, context) => {
  const { client, way } = wayAsked(request, context);
  const category = categoryIn(request['payment_category_id'], context);
  waysToPay(context).change(way.id, { extra: { ...way.extra, category } });
  for (const held of ownSchedules(context, client)) saveRecurring(context, held, { category_id: category });
};

/** Each suspension holds for every schedule, also for one that begins later. */
const suspended = (context: Context, client: string): Pick<Pause, 'suspensions'> => ({
  suspensions: suspensionsOf(context, client).map(({ from, to }) => ({
    pause_date_from: from,
    pause_date_to: to,
  })),
});

type Terms = Pick<Recurring, 'start_date' | 'term_count' | 'term_period' | 'amount'>;

function collect(context: Context, client_id: string, terms: Terms): void {
  const added = recurringPayments(context).add({
    client_id,
    name: 'Recurring payment',
    ...terms,
    category_id: text(waysOf(context, client_id, Gateway.DEBITSUCCESS)[0]?.extra['category']),
    is_over: 0,
    ...NO_PAUSE,
    ...suspended(context, client_id),
    periods: [],
  });
  saveRecurring(context, added, {});
}

/** The payments that are set up together with the way to pay. */
export function collectFirst(request: Fields, context: Context, client: string): void {
  context.demand(TAKES_MONEY);
  collect(context, client, {
    start_date: dayIn(request['payment_start_date']),
    term_count: flag(request['unlimited_payment']) ? 0 : termIn(request['payment_term_count']),
    term_period: periodIn(request['payment_term_period']),
    amount: amountIn(request['payment_amount'], 'Please enter all required fields'),
  });
}

/** The schedule before it ends where this one begins, or on the day that is asked for. */
export const addSchedule: Handler = (request, context) => {
  const { client } = wayAsked(request, context);
  const [start, previousEnd] = [
    anyDay(request['MinimumEffectiveDate']),
    anyDay(request['PreviousScheduleEndDate']),
  ];
  const amount = numberOf(request['Installment']);
  demand(faultsOfSchedule({ start, amount, previousEnd }, dayOf(context.now)));
  const start_date = start ?? '';
  const term_period = periodIn(request['PaymentFrequency']);
  const previous = ownSchedules(context, client).at(-1);
  if (previous) saveRecurring(context, previous, { end_date: previousEnd ?? dayBefore(start_date) });
  collect(context, client, { start_date, term_count: 0, term_period, amount: roundMoney(amount) });
  return { success: { success: 1 } };
};

export const suspendSchedule: Handler = (request, context) => {
  const { client } = wayAsked(request, context);
  const held = ownSchedules(context, client).find(({ id }) => id === idOf(request['ds_schedule_id']));
  if (!held) throw refuse('A schedule that pays for a membership is suspended together with it.');
  saveRecurring(context, held, { pause_date_from: dayOf(context.now), pause_date_to: null });
};

/** A cycle is as long as a period of the schedule that runs. */
export const addSuspension: Handler = (request, context) => {
  const { client } = wayAsked(request, context);
  const from = anyDay(request['effective_date']);
  const paymentCycles = Boolean(flag(request['ds_suspension_cycle_mode']));
  const cycles = Math.trunc(numberOf(request['NumberOfPaymentCycles']));
  demand(faultsOfSuspension({ start: from, paymentCycles, cycles }, dayOf(context.now)));
  const schedules = ownSchedules(context, client);
  const cycle = schedules.at(-1)?.term_period ?? RepeatTypes.WEEKLY_NUM_TYPE;
  const to = paymentCycles ? daysLater(from ?? '', cycle, cycles) : null;
  suspensions(context).add({
    client_id: client,
    from: from ?? '',
    to,
    fee: numberOf(request['susp_fee']),
    note: '',
  });
  for (const held of schedules) saveRecurring(context, held, suspended(context, client));
};

function suspensionAsked(request: Fields, context: Context): Stored<Suspension> {
  const { client } = wayAsked(request, context);
  const held = suspensions(context).find(idOf(request['ds_schedule_id']));
  if (held?.client_id !== client) throw refuse('This suspension no longer exists.');
  return held;
}

export const noteSuspension: Handler = (request, context) =>
  void suspensions(context).change(suspensionAsked(request, context).id, { note: text(request['note']) });

export const removeSuspension: Handler = (request, context) => {
  const { id, client_id } = suspensionAsked(request, context);
  suspensions(context).remove(id);
  for (const held of ownSchedules(context, client_id))
    saveRecurring(context, held, suspended(context, client_id));
};
