/*
 * Builds the rows that list a client's automatic payments, with their periods as nested rows.
 * Recurring payments and memberships come from different records, but both end up with the same
 * main fields, so one list can show them together. Dates, prices and terms are already formatted,
 * and names are markup, so the text in them is escaped here. A failed period is marked both on
 * itself and in front of the row's name.
 */
import { format, subDays } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { escapeText } from '../../src/app/core/records/markup.ts';
import {
  FAILED_MARKER,
  LINKED_MARKER,
  PAUSED_MARKER,
  WILL_BE_PAUSED_MARKER,
} from '../../src/app/finances/recurring/recurring-markers.ts';
import { PERIODS_AHEAD } from '../../src/app/finances/recurring/recurring-spans.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { rowsById } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import { periodWriter, shownPeriods } from '../packages/membership-writer.ts';
import { isPausedOn, secondsAt } from '../packages/periods.ts';
import { followsPrice } from '../packages/records.ts';
import type { ClientMembership } from '../packages/records.ts';
import { stateIn } from './recurring-periods.ts';
import type { Recurring } from './recurring-periods.ts';

export const formatDay = (day: string) => format(dateOf(day), 'dd MMMM, yyyy');
/**
 * For the end of a pause, which is stored as the day after its last one: an end of 15 March is
 * shown as 14 March.
 */
export const formatDayBefore = (day: string) => format(subDays(dateOf(day), 1), 'dd MMMM, yyyy');

/**
 * A count of 0 stands for a rollover and gives its own title. A count of 1 takes the singular
 * title, and 3 gives "3" with the title for durations. An unknown code gives an empty text.
 */
function termText(count: number, code: string): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === code);
  if (!period) return '';
  return count ? `${count} ${count === 1 ? period.periodTitle : period.durationTitle}` : period.rolloverTitle;
}

/** How many periods of a rollover are shown. Half of them are upcoming. */
const SHOWN_OF_ROLLOVER = 2 * PERIODS_AHEAD;

/** Marks a recurring payment with a failed period, before its name. */
const FAILED = `<i class="${FAILED_MARKER}"></i>`;

/**
 * Needs the periods with their state already worked out, as the stored ones don't tell by
 * themselves whether they failed.
 */
const failedIn = (periods: readonly { readonly failed: 0 | 1 }[]) =>
  periods.some(({ failed }) => failed) ? FAILED : '';

export function recurringRow(context: Context, schedule: Stored<Recurring>): object {
  const { id, name, start_date, amount, category_id, is_over, pause_date_from, pause_date_to } = schedule;
  const day = dayOf(context.now);
  // A period that has begun shows the pause or suspension recorded on it, while one still ahead is
  // checked against the current pause. The state is spread last, so its fields win over any of the
  // same name.
  const periods = schedule.periods.map((period) => ({
    id: period.id,
    ...secondsAt(period),
    payment_amount: period.amount,
    deleted: period.deleted,
    can_be_repriced: followsPrice(period) ? 1 : 0,
    is_paused_period: flag(
      period.is_paused || period.is_held || (!period.has_begun && isPausedOn(schedule, period.from)),
    ),
    ...stateIn(context, period),
  }));
  const is_paused = isPausedOn(schedule, day);
  const isAhead = pause_date_from !== null && pause_date_from > day;
  // Needs both ends of the pause. An upcoming pause without an end still sets `future_pause`, but
  // has no text for its range.
  const range =
    pause_date_from && pause_date_to && `${formatDay(pause_date_from)} - ${formatDayBefore(pause_date_to)}`;
  // Once it is over, a recurring payment can only be deleted, not cancelled or edited. With a
  // fixed term, the list holds all periods. For a rollover, it holds the last SHOWN_OF_ROLLOVER
  // ones and any earlier one that failed, so that an old failure stays visible.
  return {
    id,
    name: `${failedIn(periods)}<span>${escapeText(name)}</span>`,
    date: formatDay(start_date),
    amount: context.price(amount),
    term: termText(schedule.term_count, schedule.term_period),
    category_id,
    status: is_over ? '' : 'edit',
    actions: {
      mode: is_over ? 'delete' : 'cancel',
      is_paused: flag(is_paused),
      future_pause: flag(isAhead),
      is_active: flag(!is_over),
    },
    pause_info_params: {
      ...(is_paused && {
        paused_until: PAUSED_MARKER + (pause_date_to ? ` (until ${formatDayBefore(pause_date_to)})` : ''),
      }),
      ...(isAhead && range && { will_be_paused: range }),
      ...(range && { modal_already_paused: range }),
    },
    // A rollover may have had any number of periods.
    recurring_payments_list: rowsById(
      periods.filter(
        ({ failed }, index) => schedule.term_count || failed || index >= periods.length - SHOWN_OF_ROLLOVER,
      ),
    ),
  };
}

/** A membership has no actions here, as it is paused and cancelled on the client's memberships page. */
export function membershipRow(context: Context, holding: Stored<ClientMembership>): object {
  const { pause_date_from, pause_date_to, unlimited_membership, term_count } = holding;
  const write = periodWriter(context, holding);
  // `payment_amount` repeats the written amount under the name that the periods of recurring
  // payments use. The failed flag that failedIn reads comes from the writer.
  const periods = shownPeriods(context, holding).map((period) => {
    const written = write(period);
    return { ...written, ...secondsAt(period), payment_amount: written.amount };
  });
  const isPaused = isPausedOn(holding, dayOf(context.now));
  // Stays empty for a pause without an end, so the notice then names only its start.
  const until = pause_date_to ? ` until ${formatDayBefore(pause_date_to)}` : '';
  const notice =
    pause_date_from && !isPaused
      ? ` <i data-classes="alert alert-danger small-alert">${WILL_BE_PAUSED_MARKER} from ${formatDay(pause_date_from)}${until}</i> `
      : '';
  // A pause in force shows just the marker; the notice with dates is for a pause that isn't in
  // force today.
  const link = `${LINKED_MARKER}${isPaused ? `, ${PAUSED_MARKER}` : notice}`;
  // The id is that of the linked recurring payment, not of the membership. An unlimited membership
  // passes 0 as its count, so termText gives the rollover title whatever `term_count` holds.
  return {
    id: holding.clientpay_recurring_payment_id,
    name: `${failedIn(periods)}<span>${escapeText(holding.membership_name)}<br>${link}</span>`,
    date: formatDay(holding.start_date),
    amount: context.price(holding.owing),
    term: termText(unlimited_membership ? 0 : term_count, holding.term_period),
    category_id: holding.payment_category_id,
    status: 'edit',
    actions: { is_active: 1 },
    pause_info_params: {},
    recurring_payments_list: rowsById(periods),
  };
}
