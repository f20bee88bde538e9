import { addDays, format, subDays } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { sessionTemplates } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Event } from '../events/event-record.ts';
import { renewPackage, resumePackage } from './client-packages.ts';
import { creditPeriods, daysLater, isPausedOn } from './periods.ts';
import type { CreditPeriod } from './periods.ts';
import { clientMemberships, clientPackages } from './records.ts';
import type { ClientMembership, ClientPackage, CreditUse } from './records.ts';

/** What pays for a place in an event, as the event's bookings name it. */
export interface PaidWith {
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
}

/** Somebody else may have ended or deleted what a screen still offers. */
export const ENDED = 'This package or membership can no longer be used.';

/** So many are shown of a rollover, which has no last one. */
const CREDIT_PERIODS_AHEAD = 6;

const usesOf = ({ uses }: { readonly uses: readonly CreditUse[] }, isClass: boolean) =>
  uses
    .filter((use) => Boolean(use.is_class) === isClass)
    .toSorted((one, other) => one.date.localeCompare(other.date));

/** A line for each booking that has taken a credit, earliest first. */
export const usesText = (held: { readonly uses: readonly CreditUse[] }, eventType: unknown): string[] =>
  usesOf(held, eventType === 'classes').map(useText);

const useText = ({ date, description }: CreditUse) =>
  markup`<b>${format(dateOf(date), 'dd MMM yyyy, HH:mm')}</b> ${description}`;

/** -1 is unlimited. */
export function packageCredits(held: ClientPackage, isClass: boolean): number {
  const count = isClass ? held.count_classes : held.count_sessions;
  return count === -1 ? count : Math.max(0, count - usesOf(held, isClass).length);
}

/** The membership's credits, period by period, as far as those that begin before `end`. */
export function membershipCredits(
  held: ClientMembership,
  isClass: boolean,
  today: string,
  end: string,
): CreditPeriod[] {
  const keeps = (periodEnd: string) => {
    if (!held.is_accumulate_membership) return periodEnd;
    if (!held.is_accumulate_membership_has_expire) return '9999-12-31';
    return daysLater(periodEnd, held.term_period, held.accumulate_membership_expire_periods);
  };
  const terms = {
    start: held.start_date,
    count: isClass ? held.count_classes : held.count_sessions,
    period: isClass ? held.count_classes_period : held.count_sessions_period,
    keptUntil: keeps,
    isWithout: (day: string) => {
      const period = held.periods.find(({ from, to }) => from <= day && day < to);
      return Boolean(period?.is_paused || period?.skip_credits) || (day > today && isPausedOn(held, day));
    },
  };
  const days = usesOf(held, isClass).map(({ date }) => date.slice(0, 10));
  return creditPeriods(terms, days, today, end);
}

const dayAfter = (day: string) => dayOf(addDays(dateOf(day), 1));

const NONE = { available: 0, left: 0 };

/** What a membership gives for a day, and what is left of that; -1 is unlimited. */
export function membershipCreditsOn(
  held: ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): Pick<CreditPeriod, 'available' | 'left'> {
  const count = isClass ? held.count_classes : held.count_sessions;
  const end = endOf(held);
  if (day < held.start_date || (end && end <= day) || isPausedOn(held, day)) return NONE;
  if (count === -1) return { available: count, left: count };
  return membershipCredits(held, isClass, today, dayAfter(day)).at(-1) ?? NONE;
}

/** How a membership's credits spread over its periods; of a rollover those of the next months, of a cancelled one those before. */
export function membershipSchedule(held: ClientMembership, isClass: boolean, today: string): object {
  const count = isClass ? held.count_classes : held.count_sessions;
  const period = isClass ? held.count_classes_period : held.count_sessions_period;
  const isCancelled = held.type === 'cancelled';
  const end = isCancelled
    ? dayAfter(held.updated_date.slice(0, 10))
    : (endOf(held) ?? daysLater(today, period, CREDIT_PERIODS_AHEAD));
  const uses = usesOf(held, isClass);
  return {
    is_unlimited_period: isCancelled ? 0 : held.unlimited_membership,
    renew_periods: membershipCredits(held, isClass, today, end).map(({ from, to, available, left }) => ({
      renew_period_from: from,
      renew_period_to: dayOf(subDays(dateOf(to), 1)),
      is_unlimited: count === -1 ? 1 : 0,
      left_credits: left,
      available_credits: available,
      used_events_f: uses
        .filter(({ date }) => from <= date && date < to)
        .map(useText)
        .join('<br/>'),
    })),
  };
}

/** The first day without it; nothing for a rollover. */
export const endOf = (held: ClientMembership): string | null =>
  held.unlimited_membership ? null : daysLater(held.start_date, held.term_period, held.term_count);

type Booked = Pick<Event, 'date' | 'is_class' | 'description' | 'session_type_id'> & { readonly id: string };

/** What a package or membership has left for an event on this day; -1 is unlimited. */
export function creditsOn(
  held: ClientPackage | ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): number {
  if ('membership_id' in held) return membershipCreditsOn(held, isClass, day, today).left;
  return held.expiry_date === null || day < held.expiry_date ? packageCredits(held, isClass) : 0;
}

/** One that is over still pays for what took place in its time. */
const isValid = (held: ClientPackage | ClientMembership) =>
  held.type !== 'cancelled' && !('deleted' in held && held.deleted);

/** With which of a client's packages and memberships a place in this event can be paid, and what they have left. */
export function creditsFor(
  context: Context,
  clientId: string,
  event: Booked,
): (PaidWith & { readonly name: string; readonly left: number })[] {
  const isTheirs = (held: ClientPackage | ClientMembership) => held.client_id === clientId && isValid(held);
  const leftOf = (held: ClientPackage | ClientMembership) =>
    creditsOn(held, Boolean(event.is_class), event.date.slice(0, 10), dayOf(context.now));
  return [
    ...clientMemberships(context)
      .where(isTheirs)
      .map((held) => ({ ...paidWith(held), name: held.membership_name, left: leftOf(held) })),
    ...clientPackages(context)
      .where(isTheirs)
      .map((held) => ({ ...paidWith(held), name: held.name, left: leftOf(held) })),
  ].filter(({ left }) => left !== 0);
}

export const paidWith = (held: Stored<ClientPackage> | Stored<ClientMembership>): PaidWith => ({
  client_package_id: 'package_id' in held ? held.id : null,
  client_membership_id: 'membership_id' in held ? held.id : null,
});

/**
 * Pays for a client's place in an event with a credit of the package or membership that the booking names; without one
 * it does nothing, and an event that has its credit takes no second. Refused when none is left for that day.
 */
export function takeCredit(context: Context, clientId: string, booking: PaidWith, event: Booked): void {
  const found = holdingOf(context, booking);
  if (!found) return;
  const { holdings, held } = found;
  const isTheirs = held.client_id === clientId;
  if (isTheirs && held.uses.some(({ event_id }) => event_id === event.id)) return;
  const left = creditsOn(held, Boolean(event.is_class), event.date.slice(0, 10), dayOf(context.now));
  if (!isTheirs || !isValid(held)) throw refuse(ENDED);
  if (!left) throw refuse('No credits are left for this booking.');
  holdings.change(held.id, { uses: [...held.uses, useOf(context, event)] });
  if ('package_id' in held) finishIfUsedUp(context, held.id);
}

export const useOf = (context: Context, event: Booked): CreditUse => ({
  event_id: event.id,
  is_class: event.is_class,
  date: event.date,
  description: event.description || (sessionTemplates(context).find(event.session_type_id)?.name ?? ''),
});

/** What has given a credit for an event knows when that takes place: it counts for the period of that day. */
export function moveCredit(context: Context, booking: PaidWith, event: Booked): void {
  const found = holdingOf(context, booking);
  if (!found?.held.uses.some(({ event_id }) => event_id === event.id)) return;
  const { holdings, held } = found;
  const uses = held.uses.map((use) => (use.event_id === event.id ? useOf(context, event) : use));
  holdings.change(held.id, { uses });
}

/** Gives back what `takeCredit` took for this event, if it did. */
export function giveBackCredit(context: Context, booking: PaidWith, event: { readonly id: string }): void {
  const found = holdingOf(context, booking);
  if (!found?.held.uses.some(({ event_id }) => event_id === event.id)) return;
  const { holdings, held } = found;
  const uses = held.uses.filter(({ event_id }) => event_id !== event.id);
  const isBack =
    held.type === 'finished' && 'package_id' in held && !held.deleted && !isExpired(held, dayOf(context.now));
  holdings.change(held.id, { uses });
  if (isBack) resumePackage(context, held);
}

export const isExpired = ({ expiry_date }: ClientPackage, today: string) =>
  expiry_date !== null && expiry_date <= today;

function holdingOf(context: Context, { client_package_id, client_membership_id }: PaidWith) {
  const holdings = (client_package_id ? clientPackages(context) : clientMemberships(context)) as Collection<
    ClientPackage | ClientMembership
  >;
  const held = holdings.find(client_package_id ?? client_membership_id);
  return held && { holdings, held: held as Stored<ClientPackage> | Stored<ClientMembership> };
}

/** A package whose last credit is taken goes to the history, and is given anew if it renews itself. */
export function finishIfUsedUp(context: Context, id: string): void {
  const held = clientPackages(context).get(id);
  if (packageCredits(held, true) || packageCredits(held, false)) return;
  clientPackages(context).change(id, { type: 'finished', renew: 0 });
  if (held.renew) renewPackage(context, held);
}
