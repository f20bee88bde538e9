/*
 * Manages what is collected automatically from a client: it replaces a recurring payment, turns an
 * unlinked membership into one, suspends and resumes collection, and lists the upcoming payments
 * as name and value lines. Requests are checked before anything is stored, and repeated ones are
 * meant to have no further effect. Suspensions are stored per client with an exclusive end day,
 * which suspend writes, suspensionOf compares with today and linesOf turns back into the last day.
 */
import { findSuspensionErrors, FEE_FREQUENCIES } from '../../src/app/client-payments/paysmart/suspension.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { plainMarkup } from '../../src/app/core/records/markup.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { enumerated } from '../../src/app/core/records/texts.ts';
import { automaticPaymentsOf, replaceRecurring } from '../client-payments/collecting.ts';
import {
  newRecurring,
  recurringPayments,
  saveRecurring,
  termsIn,
} from '../client-payments/recurring-periods.ts';
import type { Recurring } from '../client-payments/recurring-periods.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, dayText, earliestToday, isDay } from '../core/dates.ts';
import { requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseDay, requireNotPast } from '../core/terms.ts';
import { flag, moneyOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { accountOf } from '../finances/account-of.ts';
import { requestedPayer, paymentMethodsOf } from '../finances/stored-payment-methods.ts';
import type { PaymentMethod } from '../finances/stored-payment-methods.ts';
import { suspensions, suspensionsOf } from '../finances/suspensions.ts';
import { requestedMembership, unlinkMembership } from '../packages/membership-changes.ts';
import { isLinked, isPrepaid } from '../packages/membership-periods.ts';

/** The names of the recurring payments that the next one will replace. */
export const replacedNames = (context: Context, clientId: string): string =>
  enumerated(automaticPaymentsOf(context, clientId).recurring.map(({ name }) => name));

/** Sets up a recurring payment in place of the previous one. Memberships and packages are still collected. */
export function replacePayment(context: Context, client_id: string, payment: Fields): void {
  // Invalid terms are refused here, before the previous payment is touched. The keys must be named
  // as in the stored recurring payment, because the check below compares them by name.
  const terms = {
    name: requiredName(payment['payment_name']),
    start_date: requireNotPast(parseDay(payment['payment_start_date']), context),
    ...termsIn(payment),
  };
  // The newest recurring payment is the one compared. If every term is equal, nothing is written;
  // if one differs, such as an amount of 60 instead of 50, the payment is replaced.
  const previous = automaticPaymentsOf(context, client_id).recurring.at(-1);
  // A repeated request: the reply to the first one was lost.
  if (
    previous &&
    Object.entries(terms).every(([name, value]) => previous[name as keyof typeof terms] === value)
  )
    return;
  replaceRecurring(context, newRecurring({ client_id, ...terms, category_id: '' }));
}

/**
 * Unlinks a membership. Its remaining payments are still collected, as a recurring payment that no longer changes with
 * the membership.
 */
export const disconnectMembership: Handler = (request, context) => {
  // Read before unlinking, since afterwards it could no longer be told whether the membership was
  // still linked. Without that, a repeated request would add a second recurring payment.
  const before = requestedMembership(request, context);
  unlinkMembership(request, context);
  // A repeated request: the reply to the first one was lost.
  if (!isLinked(before)) return;
  // Read again, so that the recurring payment is built from the membership as unlinking left it.
  const holding = requestedMembership(request, context);
  // Periods that have begun or are prepaid stay out, so that they aren't collected a second time.
  // Of 12 periods with 4 begun and 1 more prepaid, 7 remain: term_count is 7 and the start is the
  // first of those.
  const ahead = holding.periods.filter((period) => !period.has_begun && !isPrepaid(holding, period));
  const [next] = ahead;
  // With no periods left there is nothing to collect, so no recurring payment is added.
  if (!next) return;
  // The payment goes to the account that pays for the member, which may be another client's. A
  // term_count of 0 means that it has no end. The periods are copied under new ids and without
  // their charge, skip and suspension fee fields, so the copies don't point to the membership's
  // charges.
  const added = recurringPayments(context).add({
    ...newRecurring({
      client_id: accountOf(context, holding.client_id),
      name: holding.membership_name,
      start_date: next.from,
      term_count: holding.unlimited_membership ? 0 : ahead.length,
      term_period: holding.term_period,
      has_calendar_months: 1,
      amount: holding.owing,
      category_id: holding.payment_category_id,
    }),
    periods: ahead.map((period) => ({
      ...omit(period, 'skip_charge', 'skip_credits', 'susp_fee', 'charge_id'),
      id: context.service.store.nextId(),
    })),
  });
  saveRecurring(context, added, {});
};

/** Undefined after its last day. */
export const suspensionOf = (context: Context, { client_id }: Stored<PaymentMethod>) =>
  suspensionsOf(context, client_id).find(({ to }) => to === null || to > dayOf(context.now));

/**
 * Anything that isn't a day becomes empty, so findSuspensionErrors gets either a valid day or a
 * blank.
 */
const dayOrEmpty = (value: unknown) => (isDay(value) ? value : '');

/**
 * A line with an empty value is left out by linesOf, so optional lines can be built without a
 * condition around them.
 */
type Line = readonly [name: string, value: string];

/**
 * Takes just the fields that recurring payments and memberships can both supply, so that linesOf
 * can describe either.
 */
function termsOf(
  context: Context,
  {
    name,
    amount,
    start_date,
    end_date,
    term_count,
    term_period,
  }: Pick<Recurring, 'name' | 'amount' | 'start_date' | 'end_date' | 'term_count' | 'term_period'>,
): readonly Line[] {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === term_period);
  const [price, day] = [context.price(amount), dayText(start_date)];
  const payment: Line = ['Payment', plainMarkup(name)];
  // A single payment has no frequency or term, so it gets a date instead.
  if (term_count === 1) return [payment, ['Amount', price], ['Payment date', day]];
  // A count of 0 means no end. An unknown period still gives readable text, such as "12 periods".
  // An end date, if set, is shown below in place of this term.
  const term = term_count ? `${term_count} ${period?.durationTitle ?? 'periods'}` : 'Until cancelled';
  return [
    payment,
    ['Amount', `${price} per ${period?.periodTitle ?? 'period'}`],
    ['Start date', day],
    ['Term', end_date ? `Until ${dayText(end_date)}` : term],
  ];
}

/** The upcoming payments and the suspension, as the provider describes them. */
export function linesOf(context: Context, method: Stored<PaymentMethod>) {
  const { recurring, memberships, packages } = automaticPaymentsOf(context, method.client_id);
  const suspension = suspensionOf(context, method);
  const frequency = FEE_FREQUENCIES.find(({ key }) => key === suspension?.fee_frequency);
  // The filter at the end removes empty lines. An unlimited suspension has a null `to`, so its
  // "Suspended until" line disappears, as does the fee line for a fee of 0. The stored end is the
  // day after the last, hence the -1.
  return [
    // A refused payment keeps a recurring payment open after it was replaced.
    ...recurring
      .filter(({ end_date }) => !end_date || end_date >= dayOf(context.now))
      .flatMap((schedule) => termsOf(context, schedule)),
    ...memberships.flatMap((holding) =>
      termsOf(context, {
        ...holding,
        name: holding.membership_name,
        amount: holding.owing,
        term_count: holding.unlimited_membership ? 0 : holding.term_count,
      }),
    ),
    ...packages.flatMap(({ name, instalments }): readonly Line[] => [
      ['Payment', plainMarkup(name)],
      ...instalments.map(({ date, amount }): Line => [dayText(date), context.price(amount)]),
    ]),
    ['Suspended from', dayText(suspension?.from)],
    ['Suspended until', suspension?.to ? dayText(addDays(suspension.to, -1)) : ''],
    ['Suspension fee', suspension?.fee ? [context.price(suspension.fee), frequency?.title].join(', ') : ''],
  ]
    .filter(([, value]) => value)
    .map(([name, value]) => ({ name, value }));
}

function endSuspensions(context: Context, clientId: string): void {
  // Removes each suspension found for the client, so that the one added by suspend doesn't compete
  // with an older one.
  for (const { id } of suspensionsOf(context, clientId)) suspensions(context).remove(id);
}

/**
 * Undefined if the payer has no PaySmart method. suspend refuses in that case, while resume
 * ignores it.
 */
const requestedMethod = (request: Fields, context: Context) =>
  paymentMethodsOf(context, requestedPayer(context, request).id, Gateway.PAYSMART)[0];

export const suspend: Handler = (request, context) => {
  const method = requestedMethod(request, context);
  if (!method) throw refuse('There is no recurring payment.');
  const requested = {
    is_unlimited_suspension: Boolean(flag(request['is_unlimited_suspension'])),
    suspension_start_date: dayOrEmpty(request['suspension_start_date']),
    suspension_end_date: dayOrEmpty(request['suspension_end_date']),
  };
  // Reports the first problem found, even if there are several.
  const error = Object.values(findSuspensionErrors(requested, earliestToday(context.now))).find(Boolean);
  if (error) throw refuse(error);
  // Comes after all checks, so that a refused request leaves the current suspension in place.
  endSuspensions(context, method.client_id);
  // The last day is stored as the day after it: a suspension up to the 14th has `to` on the 15th,
  // so suspensionOf still finds it on the 14th but not on the 15th. Null means that it has no end.
  suspensions(context).add({
    client_id: method.client_id,
    from: requested.suspension_start_date,
    to: requested.is_unlimited_suspension ? null : addDays(requested.suspension_end_date, 1),
    fee: flag(request['show_suspension_fee']) ? moneyOf(request['suspension_fee']) : 0,
    fee_frequency: text(request['suspension_fee_frequency']),
    fees_taken: 0,
    note: '',
  });
};

/** Does nothing if the suspension has already been removed. */
export const resume: Handler = (request, context) => {
  const method = requestedMethod(request, context);
  if (method) endSuspensions(context, method.client_id);
};
