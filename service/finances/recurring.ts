/*
 * Takes money from clients' stored payment methods period by period, and lets users skip, reprice,
 * pause, retry and end this. `planned` lays out the periods, `today` begins those whose day has
 * come and pays for them, and `save` stores the result. Changes to a running payment go through
 * `save`, so what is due is taken at that moment too; the daily run calls it with no changes. A
 * period that has begun is never begun again, which keeps it from being charged twice by these
 * runs.
 */
import { addDays, subDays, format } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { escapeText } from '../../src/app/core/records/markup.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, secondsOf, timeOf } from '../core/dates.ts';
import { byMode, ofClient, recordFor, required } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { PERIODS_AHEAD, isPausedOn, stateOf } from '../packages/periods.ts';
import type { PaymentState, Pause, PeriodState, Span } from '../packages/periods.ts';
import { collect, periodIn, startIn, termIn } from '../packages/sale.ts';
import { amountIn, categoryIn } from './fields.ts';
import { hasFailed, isPending, payments, received } from './ledger.ts';
import { TAKES_MONEY } from './rights.ts';

/**
 * `to` is the day on which the next period begins, so it no longer belongs to this one.
 */
interface RecurringPeriod extends Span {
  readonly id: string;
  /**
   * Each period has its own amount, so one can be repriced without the others.
   */
  readonly amount: number;
  /**
   * Skipped. The period stays in the list, so it can be restored until it begins.
   */
  readonly deleted: 0 | 1;
  /**
   * Set on the first run on or after the period's first day, whether or not anything is taken, and
   * never taken back.
   */
  readonly has_begun: 0 | 1;
  /** It began during a pause: nothing is taken. */
  readonly is_paused: 0 | 1;
  /**
   * Null as long as nothing was collected, which includes skipped, paused and failed periods.
   */
  readonly payment_id: string | null;
  /**
   * Says that no payment could be made at all. A payment that was made and failed later shows that
   * in its own status.
   */
  readonly has_failed: 0 | 1;
}

/** What is taken again and again from what a client has stored. */
export interface Recurring extends Pause {
  readonly client_id: string;
  readonly name: string;
  readonly start_date: string;
  /** 0 for one that rolls over until it is cancelled. */
  readonly term_count: number;
  /**
   * A number of days, kept as text.
   */
  readonly term_period: string;
  /**
   * Used for periods that are yet to be laid out; those that exist have their own amount.
   */
  readonly amount: number;
  readonly category_id: string;
  readonly is_over: 0 | 1;
  /**
   * Matched to their dates by position, so the order must stay as it is and none may be taken out.
   */
  readonly periods: readonly RecurringPeriod[];
}

export const recurringPayments = (context: Context): Collection<Recurring> =>
  context.collection('recurring_payment');

const NO_PAUSE = { pause_date_from: null, pause_date_to: null };
const PATTERN = 'dd MMMM, yyyy';
const written = (day: string) => format(dateOf(day), PATTERN);
/**
 * A pause ends on the first day that is payable again, but people read the last paused day:
 * 2026-04-07 is shown as "06 April, 2026".
 */
const dayBefore = (day: string) => format(subDays(dateOf(day), 1), PATTERN);

/** The period's code is its length in days, also of a month: the app previews it like that. */
function planned(context: Context, held: Recurring): RecurringPeriod[] {
  const { start_date, term_count, term_period } = held;
  // Counts from the start date: with a start on 2026-03-10 and 7 days, period 1 begins on
  // 2026-03-17 and period 3 on 2026-03-31.
  const dayAt = (at: number) => dayOf(addDays(dateOf(start_date), at * Number(term_period)));
  let count = term_count;
  // One that rolls over gets all periods begun so far and a fixed number ahead. With weeks from 10
  // March, on 25 March three have begun, so there are 3 + PERIODS_AHEAD. The length must be above
  // 0, or the loop wouldn't end.
  if (!count) {
    while (dayAt(count) <= dayOf(context.now)) count++;
    count += PERIODS_AHEAD;
  }
  // Known periods keep their id, amount and flags, and only their dates are worked out again. New
  // ones are filled in at the end.
  return Array.from({ length: count }, (_, at) => ({
    ...(held.periods[at] ?? {
      id: context.service.store.nextId(),
      amount: held.amount,
      deleted: 0,
      has_begun: 0,
      is_paused: 0,
      payment_id: null,
      has_failed: 0,
    }),
    from: dayAt(at),
    to: dayAt(at + 1),
  }));
}

/**
 * Returns the changes that the present day brings without storing them, although payments may be
 * made on the way. So the caller has to store the result.
 */
function today(context: Context, held: Recurring): Partial<Recurring> {
  const day = dayOf(context.now);
  const periods = planned(context, held).map((period) => {
    // Skips what was dealt with before and what is yet to come. Without the first test, every run
    // would charge again.
    if (period.has_begun || period.from > day) return period;
    // Whether the period is paused depends on its first day, not on the day of this run, and is
    // then kept even if the pause is lifted.
    const begun = { ...period, has_begun: 1, is_paused: isPausedOn(held, period.from) ? 1 : 0 } as const;
    // The payment is dated to the period's first day, also when the run comes later.
    return begun.deleted || begun.is_paused ? begun : pay(context, held, begun, `${period.from} 00:00:00`);
  });
  // The day in pause_date_to is already outside the pause, so the dates are cleared on that day.
  // The periods above were still judged with them.
  const isPauseOver = held.pause_date_to !== null && held.pause_date_to <= day;
  // Over once the last period has ended. One that rolls over has a term_count of 0 and only ends
  // when it is cancelled.
  const isLast = held.term_count > 0 && periods.every(({ to }) => to <= day);
  return { periods, ...(isPauseOver && NO_PAUSE), ...(isLast && { is_over: 1 }) };
}

function save(context: Context, held: Stored<Recurring>, changes: Partial<Recurring>): void {
  // Merged first, so that `today` works with the new amounts, pauses and periods, not the stored
  // ones. If the change ends the payment, `today` isn't called and nothing more is taken.
  const next = { ...held, ...changes };
  recurringPayments(context).change(held.id, { ...changes, ...(!next.is_over && today(context, next)) });
}

function pay(
  context: Context,
  { client_id, category_id, name: notes }: Recurring,
  period: RecurringPeriod,
  date = timeOf(context.now),
): RecurringPeriod {
  const payment = collect(context, { client_id, amount: period.amount, category_id, notes, date });
  // Nothing returned by `collect` means that nothing could be taken. A payment clears an earlier
  // failure, which is how a retry succeeds.
  return { ...period, payment_id: payment?.id ?? null, has_failed: payment ? 0 : 1 };
}

function stateIn(context: Context, period: RecurringPeriod): PeriodState {
  const payment = payments(context).find(period.payment_id);
  // The payment's own state, where there is one, goes before the flag, as a pending payment can
  // still arrive or fail after the period was saved.
  let state: PaymentState = period.has_failed ? 'failed' : null;
  if (payment) {
    if (isPending(payment)) state = 'pending';
    else if (hasFailed(payment)) state = 'failed';
    else if (received(payment)) state = 'paid';
  }
  return stateOf(period, state, dayOf(context.now));
}

function termText({ term_count, term_period }: Recurring): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === term_period);
  return (term_count ? `${term_count} ${period?.durationTitle}` : period?.rolloverTitle) ?? '';
}

const FAILED = '<i class="glyphicon glyphicon-exclamation-sign hand bootstrap-tooltip"></i>';

function writer(context: Context): (held: Stored<Recurring>) => object {
  const day = dayOf(context.now);
  return (held) => {
    const { id, name, start_date, amount, category_id, is_over, pause_date_from, pause_date_to } = held;
    // A coming period already shows as paused if the pause set now covers its first day. One that
    // has begun shows what really happened.
    const periods = held.periods.map((period) => ({
      id: period.id,
      from: secondsOf(dateOf(period.from)),
      to: secondsOf(dateOf(period.to)),
      payment_amount: period.amount,
      deleted: period.deleted,
      is_paused_period: period.is_paused || (!period.has_begun && isPausedOn(held, period.from)) ? 1 : 0,
      ...stateIn(context, period),
    }));
    const is_paused = isPausedOn(held, day);
    // Only a pause with both ends has a range. An open one is just shown as "paused".
    const range =
      pause_date_from && pause_date_to && `${written(pause_date_from)} - ${dayBefore(pause_date_to)}`;
    const isAhead = pause_date_from !== null && pause_date_from > day;
    // The name is sent as markup because of the warning sign in front of it, so the user's text in
    // it has to be escaped.
    return {
      id,
      name: `${periods.some(({ failed }) => failed) ? FAILED : ''}<span>${escapeText(name)}</span>`,
      date: written(start_date),
      amount: context.price(amount),
      term: termText(held),
      category_id,
      status: is_over ? '' : 'edit',
      actions: {
        mode: is_over ? 'delete' : 'cancel',
        is_paused: is_paused ? 1 : 0,
        future_pause: isAhead ? 1 : 0,
        is_active: is_over ? 0 : 1,
      },
      pause_info_params: {
        ...(is_paused && {
          paused_until: pause_date_to ? `paused (until ${dayBefore(pause_date_to)})` : 'paused',
        }),
        ...(isAhead && range && { will_be_paused: range }),
        ...(range && { modal_already_paused: range }),
      },
      recurring_payments_list: Object.fromEntries(periods.map((period) => [period.id, period])),
    };
  };
}

const asked = (request: Fields, context: Context, name = 'id') =>
  recordFor(context, recurringPayments, request[name]);

/**
 * For changes that make no sense once the payment is over or cancelled.
 */
function running(request: Fields, context: Context): Stored<Recurring> {
  const held = asked(request, context);
  if (held.is_over) throw refuse('This recurring payment is over.');
  return held;
}

/**
 * The request names only the period, so all recurring payments are searched for the one that holds
 * it. That one is then read again by recordFor, like those requested directly.
 */
function periodAsked(id: unknown, context: Context) {
  const period_id = idOf(id);
  for (const { id: held_id, periods } of recurringPayments(context).all()) {
    const period = periods.find((other) => other.id === period_id);
    if (period) return { held: recordFor(context, recurringPayments, held_id), period };
  }
  throw refuse('This period no longer exists.');
}

/**
 * Replaces the period of the same id and leaves the order alone.
 */
const savePeriod = (context: Context, held: Stored<Recurring>, changed: RecurringPeriod) =>
  save(context, held, {
    periods: held.periods.map((period) => (period.id === changed.id ? changed : period)),
  });

/** Only what hasn't begun can be changed; what has failed is tried again instead. */
function changePeriod(changes: (request: Fields) => Partial<RecurringPeriod>) {
  return (request: Fields, context: Context): void => {
    const { held, period } = periodAsked(request['id'], context);
    // Checked before `changes` reads the request, so a begun period is refused whatever was sent.
    if (held.is_over || period.has_begun) throw refuse('This period can no longer be changed.');
    savePeriod(context, held, { ...period, ...changes(request) });
  };
}

function add(request: Fields, context: Context): void {
  const client = clientFor(context, request['client_id']);
  if (!client.force_clientpay_type)
    throw refuse(`${client.first} has stored nothing that this could be taken from.`);
  const data = fieldsOf(request['recurring_data']);
  const start_date = startIn(data['payment_start_date'], context);
  // Today is allowed, and its period is then paid at once.
  if (start_date < dayOf(context.now)) throw refuse('Start date is not in the past');
  // Built in memory first. Nothing is stored until the skipped periods have been checked.
  const values: Recurring = {
    client_id: client.id,
    name: required(data['name']),
    start_date,
    term_count: flag(data['unlimited_payment']) ? 0 : termIn(data['payment_term_count']),
    term_period: periodIn(data['payment_term_period']),
    amount: amountIn(data['payment_amount'], 'Please enter all required fields'),
    category_id: categoryIn(data['payment_category_id'], context),
    is_over: 0,
    ...NO_PAUSE,
    periods: [],
  };
  // Accepts nothing, a single code or a list of them.
  const skipped = new Set([request['recurring_excluded_timeframes'] ?? []].flat().map(text));
  const periods = planned(context, values).map((period) => {
    // The code is the period's start and end in seconds, joined by a hyphen.
    const key = [period.from, period.to].map((day) => secondsOf(dateOf(day))).join('-');
    // `delete` tells whether the code was there and also takes it out, so the set ends up with the
    // codes that fit no period.
    return skipped.delete(key) ? ({ ...period, deleted: 1 } as const) : period;
  });
  // Nobody pays for a period that they were told is skipped.
  if (skipped.size) throw refuse('The skipped periods are none of this payment.');
  // The periods go in through `save`, not with the new record, so that one starting today is taken
  // right away with the skipped ones already marked.
  save(context, recurringPayments(context).add(values), { periods });
}

function pause(request: Fields, context: Context): void {
  const held = running(request, context);
  const day = dayOf(context.now);
  // Without dates the pause begins today and lasts until somebody resumes the payment.
  if (!flag(request['set_pause_dates']))
    return save(context, held, { pause_date_from: day, pause_date_to: null });
  const period = (name: string) => held.periods.find(({ id }) => id === idOf(request[name]));
  const from = request['pause_from_id'] === 'today' ? day : period('pause_from_id')?.from;
  // The pause lasts to the end of the chosen period, so choosing the same period twice pauses that
  // one.
  const to = period('pause_to_id')?.to;
  if (!from || !to) throw refuse('Please choose when the pause begins and ends.');
  if (to <= from || to <= day) throw refuse('Pause to date must be greater than pause from date');
  // A beginning in the past is moved to today, since periods that have begun can't be paused
  // afterwards.
  save(context, held, { pause_date_from: from < day ? day : from, pause_date_to: to });
}

/** What "retry_charge" does for a period of a recurring payment. */
export function retryRecurring(request: Fields, context: Context): object {
  const { held, period } = periodAsked(request['item_id'], context);
  // Covers both kinds of failure: nothing could be taken, or the payment made has failed since.
  if (!stateIn(context, period).failed) throw refuse('This period has nothing to retry.');
  // Dated now, as the money is taken now and not on the period's first day.
  const tried = pay(context, held, period);
  // Refusing before the save leaves the stored period as it was, so it can be tried again.
  if (tried.has_failed)
    throw refuse(
      `${context.clients.get(held.client_id).first} has stored nothing that this could be taken from.`,
    );
  savePeriod(context, held, tried);
  // Some payments are only pending at first, so success doesn't always mean paid.
  const how = stateIn(context, tried).paid ? 'has been paid' : 'is on its way';
  return { success: `${context.price(period.amount)} ${how}` };
}

const needs = TAKES_MONEY;

export const recurring: Area = {
  daily: (context) => {
    // An empty change is enough: `save` begins what is due, lays out further periods and ends what
    // has run out.
    for (const held of recurringPayments(context).where(({ is_over }) => !is_over)) save(context, held, {});
  },
  codes: {
    recurring_payments: {
      who: 'both',
      needs: TrainerConstants.CLIENTS_PERMISSION,
      // The app sends the client as `cid`, while ofClient is given it as `client_id`.
      get: (request, context) =>
        ofClient(recurringPayments, writer, { isPaged: true })(
          { ...request, client_id: request['cid'] },
          context,
        ),
    },
    payments_periods_dates: {
      needs,
      get: (request, context) => {
        const { periods } = asked(request, context, 'rec_payment_id');
        const day = dayOf(context.now);
        // A pause can begin with a period that hasn't begun, but it can end with the current one
        // too, so the two lists differ.
        const coming = periods.filter(({ has_begun }) => !has_begun);
        const unended = periods.filter(({ to }) => to > day);
        return {
          periods_dates_from: Object.fromEntries(coming.map(({ id, from }) => [id, written(from)])),
          periods_dates_to: Object.fromEntries(unended.map(({ id, to }) => [id, dayBefore(to)])),
        };
      },
    },
    recurring_payment: { needs, set: add },
    recurring_payment_list: {
      needs,
      set: byMode({
        save: changePeriod(({ new_price }) => ({ amount: amountIn(new_price, 'Please enter an amount.') })),
        delete: changePeriod(() => ({ deleted: 1 })),
        undelete: changePeriod(() => ({ deleted: 0 })),
      }),
    },
    recurring_payment_amount: {
      needs,
      set: (request, context) => {
        const held = running(request, context);
        const amount = amountIn(request['payment_amount'], 'Payment amount must be above  0');
        // Failed periods get the new amount as well, so a later retry takes that one. Paid,
        // pending, skipped and paused periods that have begun keep theirs.
        const isOpen = (period: RecurringPeriod) => !period.has_begun || stateIn(context, period).failed;
        const periods = held.periods.map((period) => (isOpen(period) ? { ...period, amount } : period));
        save(context, held, { amount, periods });
      },
    },
    recurring_payment_category: {
      needs,
      set: (request, context) =>
        save(context, running(request, context), {
          category_id: categoryIn(request['payment_category_id'], context),
        }),
    },
    manage_recurring_payment: {
      needs,
      set: byMode({
        pause,
        // Periods that began during the pause stay unpaid; the next one to begin is taken as
        // usual.
        resume: (request, context) => save(context, running(request, context), NO_PAUSE),
        // With is_over set in the same change, `save` takes nothing more, not even for a period
        // due today.
        cancel: (request, context) => save(context, running(request, context), { is_over: 1, ...NO_PAUSE }),
        delete: (request, context) => {
          // Uses `asked`, not `running`, because only a payment that is over can be removed.
          const { id, is_over } = asked(request, context);
          if (!is_over) throw refuse('Please cancel this recurring payment first.');
          recurringPayments(context).remove(id);
        },
      }),
    },
  },
};
