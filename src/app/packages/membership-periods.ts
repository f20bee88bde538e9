/*
 * Holds the rules for payment periods as pure functions, apart from their comparisons with the
 * current day. They decide which actions a period offers, which periods take a new price, which
 * days a pause can begin and end on, and which credit periods fall inside a skipped payment
 * period. Changed periods are returned as new objects, so callers must store the result.
 */
import { subDays } from 'date-fns';
import { format, isFuture, isWithinRange, parse } from '@core/records/days';
import { PAUSE_DATE_FORMAT, type PauseChoices, type PauseDay, TODAY } from '@core/ui/pause-range/pause-range';
import type { PeriodActions } from '@core/ui/period-row/period-row.component';
import { MembershipPeriodModel, type MembershipRenewPeriodModel } from './membership-period.model';

/** The actions that a payment period offers. With some gateways, its amount can't be changed. */
export function periodActions(period: MembershipPeriodModel, hasFixedAmounts: boolean): PeriodActions {
  const { completed, deleted, failed, is_paused_period, pending, period_start } = period;
  // These states offer no action at all, and this test goes before the others: a period that is
  // both failed and pending can't be retried.
  if (completed || pending || is_paused_period) return {};
  // The date matters just for deleted periods. One that was skipped and has already begun can't be
  // restored unless it failed, while a period that isn't deleted can be skipped whatever its
  // start.
  const canChange = failed || !deleted || isFuture(parse(period_start));
  return {
    edit: !deleted && !failed && !hasFixedAmounts,
    skip: canChange && !deleted,
    restore: canChange && deleted,
    retry: failed,
  };
}

/** A new price applies from the next period on. */
export const repriced = (periods: readonly MembershipPeriodModel[], amount: number) =>
  periods.map((period) =>
    period.can_be_repriced ? new MembershipPeriodModel({ ...period, amount }) : period,
  );

/** The days between which a membership can be paused, with the current pause selected. */
export function pauseChoices(
  periods: readonly MembershipPeriodModel[],
  set: { readonly pause_date_from?: string | null; readonly pause_date_to?: string | null },
): PauseChoices {
  const dayOf = (id: string, day: Date): PauseDay => ({ id, day, title: format(PAUSE_DATE_FORMAT, day) });
  const unpaid = periods.filter((period) => !period.recurring_item_paid);
  const begins = unpaid.map(({ id, period_start }) => dayOf(id, parse(period_start)));
  // The pause ends on the day before period_end: a period_end on the 8th gives the 7th.
  const ends = unpaid.map(({ id, period_end }) => dayOf(id, subDays(parse(period_end), 1)));
  const to = ends.filter(({ day }) => isFuture(day));
  const upcoming = begins.filter(({ day }) => isFuture(day));
  // More ends than begins ahead means that a period is already running, so today is offered as
  // well. Three unpaid periods with one of them running give 3 ends and 2 begins, hence today plus
  // 2 days. If none has begun, 3 and 3 add nothing.
  const from = upcoming.length < to.length ? [TODAY, ...upcoming] : upcoming;
  const isSet = Boolean(set.pause_date_from && set.pause_date_to);
  // Picks the day of the current pause if it is still on offer, otherwise the first day, or an
  // empty string for an empty list. A pause that started with a period already begun thus falls
  // back to the first entry of from.
  const chosen = (days: readonly PauseDay[], id: string | undefined) =>
    (days.find((day) => isSet && day.id === id) ?? days[0])?.id ?? '';
  return {
    from,
    to,
    isSet,
    pauseFrom: chosen(from, unpaid.findLast(({ period_start }) => period_start === set.pause_date_from)?.id),
    pauseTo: chosen(to, unpaid.findLast(({ period_end }) => period_end === set.pause_date_to)?.id),
  };
}

/** Whether the credits of a period are lost because its payment is skipped. */
export const isWithoutCredits = (
  { renew_period_from, renew_period_to }: MembershipRenewPeriodModel,
  skipped: readonly MembershipPeriodModel[],
): boolean =>
  skipped.some(({ period_start, period_end }) =>
    [renew_period_from, renew_period_to].every((day) =>
      isWithinRange(parse(day), parse(period_start), parse(period_end)),
    ),
  );
