import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, secondsOf } from '../core/dates.ts';
import { byMode, ofClient, recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idsOf, longText, moneyOf, numberOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { charges } from '../finances/ledger.ts';
import { SELLS } from './client-packages.ts';
import { membershipSchedule } from './credits.ts';
import { demandWayToPay, findPeriod, pauseIn, retried } from './period-requests.ts';
import { spansOf } from './periods.ts';
import { clientMemberships, isRunning, memberships } from './records.ts';
import type { ClientMembership, PaymentPeriod } from './records.ts';
import { creditsIn, dayIn, notPast, periodIn, priceIn, priceOf, startIn, termIn } from './sale.ts';
import {
  membershipWriter,
  membershipsToday,
  payPeriod,
  periodWriter,
  saveMembership,
  savePeriod,
  sellMembership,
  shownPeriods,
  stateIn,
} from './membership-periods.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;
const needs = [CLIENTS, SELLS];

const asked = (request: Fields, context: Context) =>
  recordFor(context, clientMemberships, request['membership_client_id']);

export const membershipsOfClients: Area = {
  daily: membershipsToday,
  codes: {
    client_memberships: {
      needs,
      get: ofClient(clientMemberships, membershipWriter, {
        where:
          ({ mode }) =>
          (held) =>
            isRunning(held) === (mode !== 'history'),
      }),
    },
    membership_payment_periods: {
      who: 'both',
      needs,
      get: (request, context) => {
        const held = asked(request, context);
        const write = periodWriter(context, held);
        return Object.fromEntries(shownPeriods(context, held).map((period) => [period.id, write(period)]));
      },
    },
    get_membership_schedule_data: {
      who: 'both',
      needs,
      get: (request, context) =>
        membershipSchedule(asked(request, context), request['event_type'] === 'classes', dayOf(context.now)),
    },
    checking_before_edit_membership: {
      needs,
      get: (request, context) => {
        const { client_id, clientpay_recurring_payment_id, owing, upfront_paid } = asked(request, context);
        // Paysmart goes on with its payments whatever becomes of the membership.
        const isApart = clientpay_recurring_payment_id
          ? context.business.payment_gateway?.includes(Gateway.PAYSMART)
          : context.clients.get(client_id).force_clientpay_type !== null;
        return { need_also_change_payment_message: isApart && owing > 0 && !upfront_paid ? 1 : 0 };
      },
    },
    get_schedule_items_for_memberships: {
      needs,
      get: (request, context) => ({
        recurring_items: asked(request, context)
          .periods.filter(({ to }) => to > dayOf(context.now))
          .map(({ from, to }) => ({ from: secondsOf(dateOf(from)), to: secondsOf(dateOf(to)) })),
      }),
    },
    generate_recurring_periods: {
      needs,
      get: (request) => {
        const start = dayIn(request['start_date']);
        const spans = spansOf(start, periodIn(request['term_period']), termIn(request['term_count']));
        return Object.fromEntries(spans.map((span, at) => [at + 1, span]));
      },
    },
    assign_membership: { needs: SELLS, set: assignMembership },
    membership_management: {
      needs,
      set: byMode({
        set_credits: (request, context) => {
          const count = creditsIn(request['credits_count']);
          const isClass = request['event_type'] === 'classes';
          change(request, context, isClass ? { count_classes: count } : { count_sessions: count });
        },
        set_recurring_item_amount: (request, context) =>
          setPeriodAmount(request['recurring_item_id'], priceIn(request['recurring_item_amount']), context),
        edit_membership: editMembership,
        set_start_date: (request, context) => {
          const held = running(request, context);
          saveMembership(context, held, startOn(held, request['start_date'], context));
        },
        pause: (request, context) => {
          const held = running(request, context);
          saveMembership(context, held, pauseIn(request, held.periods, dayOf(context.now)));
        },
        resume: (request, context) =>
          change(request, context, { pause_date_from: null, pause_date_to: null }),
        setup_recurring_payment: (request, context) => {
          if (flag(request['remove_connection'])) unlinkMembership(request, context);
          else linkMembership(request, context, text(request['payment_category_id']));
        },
        cancel: (request, context) =>
          change(request, context, { type: 'cancelled', pause_date_from: null, pause_date_to: null }),
        delete: (request, context) => {
          const held = asked(request, context);
          for (const { charge_id } of [held, ...held.periods])
            if (charges(context).find(charge_id)) charges(context).remove(charge_id);
          clientMemberships(context).remove(held.id);
        },
      }),
    },
    recurring_period: { needs, set: skipPeriod },
  },
};

function running(request: Fields, context: Context): Stored<ClientMembership> {
  const held = asked(request, context);
  if (!isRunning(held)) throw refuse('This membership is no longer active.');
  return held;
}

const change = (request: Fields, context: Context, changes: Partial<ClientMembership>) =>
  void saveMembership(context, running(request, context), changes);

/** From now on it is paid from what the client has stored. */
export function linkMembership(request: Fields, context: Context, payment_category_id?: string): void {
  const held = running(request, context);
  saveMembership(context, held, {
    clientpay_recurring_payment_id: linked(context, held),
    ...(payment_category_id !== undefined && { payment_category_id }),
  });
}

export const unlinkMembership = (request: Fields, context: Context): void =>
  change(request, context, { clientpay_recurring_payment_id: null });

/** Whether a period is neither paid, nor being paid, nor over. */
function isUnpaid(context: Context, held: ClientMembership, period: PaymentPeriod): boolean {
  const { completed, pending } = stateIn(context, held, period);
  return !completed && !pending;
}

/** The mark of a membership that is paid from what the client has stored. */
function linked(
  context: Context,
  { client_id, owing }: Pick<ClientMembership, 'client_id' | 'owing'>,
): string {
  demandWayToPay(context.clients.get(client_id));
  if (!owing) throw refuse('There is nothing to pay for this membership.');
  return context.service.store.nextId();
}

function assignMembership(request: Fields, context: Context): void {
  const client = clientFor(context, request['client_id']);
  const service = memberships(context).get(request['membership_id']);
  const custom = fieldsOf(request['custom_fields']);
  const start = startIn(request['start_date'], context);
  const unlimited_membership = flag(custom['unlimited_membership']);
  const cost = omit(priceOf(custom, service, context), 'price');
  const isLinked = flag(request['connect_rec_payment']);
  const start_date = isLinked ? notPast(start, context, 'Start date must not be earlier than today') : start;
  const excluded = new Set(idsOf(custom['excluded_timeframes']));
  sellMembership(
    context,
    service,
    {
      client_id: client.id,
      membership_name: text(custom['membership_name']) || service.name,
      membership_description: longText(custom['membership_description']),
      start_date,
      payment_category_id: text(request['payment_category_id']),
      ...cost,
      unlimited_membership,
      term_count: unlimited_membership ? 0 : termIn(custom['term_count']),
      term_period: periodIn(custom['term_period']),
      minimal_term: unlimited_membership ? numberOf(custom['minimal_term']) || null : null,
      count_sessions: creditsIn(custom['count_sessions']),
      count_classes: creditsIn(custom['count_classes']),
      count_sessions_period: periodIn(custom['count_sessions_period']),
      count_classes_period: periodIn(custom['count_classes_period']),
      clientpay_recurring_payment_id: isLinked
        ? linked(context, { client_id: client.id, owing: cost.owing })
        : null,
    },
    (number) => excluded.has(String(number)),
  );
}

function editMembership(request: Fields, context: Context): void {
  const held = running(request, context);
  const owing = priceIn(request['owing']);
  const unlimited_membership = flag(request['unlimited_membership']);
  const term_count = unlimited_membership ? 0 : termIn(request['term_count']);
  const begun = held.periods.filter(({ has_begun }) => has_begun).length;
  if (!unlimited_membership && term_count < begun)
    throw refuse(`${begun} periods of this membership have begun already.`);
  saveMembership(context, held, {
    ...(owing !== held.owing && priced(context, held, owing)),
    unlimited_membership,
    term_count,
    ...startOn(held, request['start_date'], context),
  });
}

/** A new price, for the periods too that aren't paid yet. */
export const priced = (context: Context, held: ClientMembership, owing: number) => ({
  owing,
  periods: held.periods.map((period) =>
    isUnpaid(context, held, period) ? { ...period, amount: owing } : period,
  ),
});

/** Only what hasn't begun can begin on another day. */
function startOn(
  held: ClientMembership,
  value: unknown,
  context: Context,
): Pick<ClientMembership, 'start_date'> {
  if (value === held.start_date) return { start_date: held.start_date };
  const start_date = startIn(value, context);
  if (held.periods.some(({ has_begun }) => has_begun)) throw refuse('This membership has already begun.');
  return { start_date };
}

function periodAsked(id: unknown, context: Context) {
  const found = findPeriod(context, clientMemberships, id);
  if (!found) throw refuse('This period no longer exists.');
  return found;
}

export function setPeriodAmount(id: unknown, amount: number, context: Context): void {
  const { held, period } = periodAsked(id, context);
  const { failed } = stateIn(context, held, period);
  if (!isRunning(held) || period.deleted || period.is_paused || failed || !isUnpaid(context, held, period))
    throw refuse('The amount of this period can no longer be changed.');
  savePeriod(context, held, { ...period, amount });
}

const NOT_SKIPPED = { deleted: 0, skip_charge: 0, skip_credits: 0, susp_fee: 0 } as const;

export function skipPeriod(request: Fields, context: Context): void {
  const { held, period } = periodAsked(request['membership_period_id'], context);
  if (!isRunning(held) || period.is_paused || !isUnpaid(context, held, period))
    throw refuse('This period can no longer be changed.');
  if (!flag(request['delete'])) {
    if (period.from <= dayOf(context.now)) throw refuse('The payment date of this period has passed.');
    savePeriod(context, held, { ...period, ...NOT_SKIPPED });
    return;
  }
  savePeriod(context, held, {
    ...period,
    deleted: 1,
    // Only a payment that is taken by itself can be skipped without its charge.
    skip_charge: held.clientpay_recurring_payment_id ? flag(request['skip_charge']) : 1,
    skip_credits: flag(request['skip_credits']),
    susp_fee: moneyOf(request['susp_fee']),
  });
}

/** Who pays for a period that was skipped has it again, with its charge and its credits. */
export function retryPeriod(id: unknown, context: Context): object {
  const { held, period } = periodAsked(id, context);
  if (!stateIn(context, held, period).failed) throw refuse('This period has nothing to retry.');
  demandWayToPay(context.clients.get(held.client_id));
  const tried = payPeriod(context, held, { ...period, ...NOT_SKIPPED });
  savePeriod(context, held, tried);
  return retried(context, period.amount, stateIn(context, held, tried));
}
