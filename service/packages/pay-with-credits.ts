import { LAST_DAY } from '../../src/app/core/records/plain-days.ts';
import { templateLabel } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { payerOf } from '../finances/former-clients.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { creditDay, creditsOn, hasCredits, isExpired, stillPaysFor } from './credits.ts';
import { finishPackage, resumePackage } from './package-sale.ts';
import { clientMemberships, clientPackages, isRunning, nameOf } from './records.ts';
import type { ClientMembership, CreditUse, Holding } from './records.ts';
import { renewalOf } from './renewal.ts';
import type { Renewal } from './renewal.ts';
import { notifyOfCreditsLeft } from './running-out.ts';

/** The package or membership that pays for a spot in an event. */
export interface PaidWith {
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
}

/** A package or membership that can pay for an event. */
export interface Credit extends PaidWith {
  readonly name: string;
  /** -1 for unlimited. */
  readonly left: number;
  readonly renewal: Renewal | null;
}

/** Shown if another user has ended or deleted it since the screen was loaded. */
export const ENDED = 'This package or membership can no longer be used.';

interface BookedEvent {
  readonly id: string;
  readonly date: string;
  readonly is_class: 0 | 1;
  readonly description: string;
  readonly session_type_id: string;
}

/** When a spot was booked. Older bookings lack it. */
interface BookingTime {
  readonly booked_on?: string;
}

const isDeleted = (holding: Holding) => 'deleted' in holding && holding.deleted === 1;

/** Whether a membership pays for an event that hasn't used one of its credits. */
function wouldPayFor(holding: ClientMembership, event: BookedEvent): boolean {
  const use = { ...event, event_id: event.id };
  return stillPaysFor({ ...holding, uses: [...holding.uses, use] }, use);
}

/**
 * A package that was cancelled still pays for earlier events. A membership also pays for bookings made until then, but only
 * with the credits of the periods that it has charged.
 */
function isValid(holding: Holding, event: BookedEvent, booking?: BookingTime): boolean {
  if (isDeleted(holding)) return false;
  const { type, cancelled_on = '' } = holding;
  if (type !== 'cancelled') return true;
  const isEarlierEvent = event.date < cancelled_on;
  if (!('membership_id' in holding)) return isEarlierEvent;
  const isEarlierBooking = booking && (booking.booked_on ?? '') <= cancelled_on;
  return Boolean((isEarlierEvent || isEarlierBooking) && wouldPayFor(holding, event));
}

/**
 * Returns the family's packages and memberships that can pay for a client's spot, in the order in which they are used:
 * unlimited ones first, then what ends first, last credits that renew a package at the end.
 */
export function creditsFor(
  context: Context,
  clientId: string,
  event: BookedEvent,
  booking?: BookingTime,
): readonly Credit[] {
  const isShared = onAccountOf(context, clientId);
  // Memberships come first, as their credits only last for a week or month.
  const endOf = (holding: Holding) =>
    'package_id' in holding && isRunning(holding) ? (holding.expiry_date ?? LAST_DAY) : '';
  const rank = ({ left, renewal }: Credit) => (renewal ? 2 : left < 0 ? 0 : 1);
  return [...clientMemberships(context).all(), ...clientPackages(context).all()]
    .filter((holding) => isShared(holding) && isValid(holding, event, booking))
    .toSorted((a, b) => endOf(a).localeCompare(endOf(b)))
    .map((holding) => {
      const renewal = 'package_id' in holding ? renewalOf(context, holding, event.is_class === 1) : null;
      return { ...paidWith(holding), name: nameOf(holding), left: leftFor(context, holding, event), renewal };
    })
    .filter(({ left }) => left !== 0)
    .toSorted((a, b) => rank(a) - rank(b));
}

/**
 * Returns the credit that pays for a spot by default, or undefined for money. One that causes a renewal is
 * only used if the user has read about it.
 */
export const defaultCredit = (
  credits: readonly Credit[],
  isRead: (renewal: Renewal) => boolean,
): Credit | undefined => credits.find(({ renewal }) => !renewal || isRead(renewal));

/** Whether the user has to choose between packages and memberships. */
export const hasBothKinds = (credits: readonly PaidWith[]) =>
  new Set(credits.map(({ client_package_id }) => client_package_id === null)).size > 1;

export const leftFor = (context: Context, holding: Holding, { is_class, date }: BookedEvent) =>
  creditsOn(holding, Boolean(is_class), date.slice(0, 10), dayOf(context.now));

export const paidWith = (holding: Holding): PaidWith => ({
  client_package_id: 'package_id' in holding ? holding.id : null,
  client_membership_id: 'membership_id' in holding ? holding.id : null,
});

/**
 * Pays for a client's spot with a credit of the booking's package or membership, if it has one. A spot never
 * uses two credits. Throws if none is left for that day. `isRestored` is for a credit that paid for the spot before:
 * its package or membership may have been cancelled since.
 */
export function takeCredit(
  context: Context,
  clientId: string,
  booking: PaidWith & BookingTime,
  event: BookedEvent,
  isRestored = false,
): void {
  const holding = holdingOf(context, booking);
  if (!holding) return;
  if (!onAccountOf(context, clientId)(holding)) throw refuse(ENDED);
  if (holding.uses.some(isFor(holding, event, clientId))) return;
  const isUsable = isRestored ? !isDeleted(holding) : isValid(holding, event, booking);
  if (!isUsable) throw refuse(ENDED);
  if (!leftFor(context, holding, event)) throw refuse('No credits are left for this booking.');
  const member = holding.client_id === clientId ? undefined : clientId;
  saveUses(context, holding, [...holding.uses, useOf(context, event, member)]);
  if (!('package_id' in holding) || !isRunning(holding)) return;
  notifyOfCreditsLeft(context, clientPackages(context).get(holding.id));
  finishIfUsedUp(context, holding.id);
}

/** Several family members can be in one event, each with their own credit. */
const isFor =
  (holding: Holding, event: { readonly id: string }, clientId = holding.client_id) =>
  ({ event_id, client_id = holding.client_id }: CreditUse) =>
    event_id === event.id && client_id === clientId;

/** `member` is the family member it pays for, if not the client who has the package or membership. */
export function useOf(context: Context, event: BookedEvent, member?: string): CreditUse {
  const what = event.description || (templateLabel(context, event.session_type_id)?.name ?? '');
  const person = member && payerOf(context, member);
  return {
    event_id: event.id,
    is_class: event.is_class,
    date: event.date,
    description: [what, person && fullName(person)].filter(Boolean).join(', '),
    ...(member && { client_id: member }),
  };
}

/** After an event was moved, pays for it with a credit of the new day, or keeps that of the earlier day if none is left. */
export function moveCredit(
  context: Context,
  booking: PaidWith & { readonly client_id: string },
  event: BookedEvent,
): void {
  const holding = holdingOf(context, booking);
  const use = holding?.uses.find(isFor(holding, event, booking.client_id));
  if (!holding || !use) return;
  const others = holding.uses.filter((other) => other !== use);
  const hasCredit = leftFor(context, { ...holding, uses: others }, event) !== 0;
  const moved = useOf(context, event, use.client_id);
  saveUses(context, holding, [...others, hasCredit ? moved : { ...moved, credit_day: creditDay(use) }]);
}

/** Gives back what `takeCredit` took for this event, if it did. */
export function giveBackCredit(
  context: Context,
  booking: PaidWith & { readonly client_id?: string },
  event: { readonly id: string },
): void {
  const holding = holdingOf(context, booking);
  if (!holding) return;
  const isGone = isFor(holding, event, booking.client_id);
  if (!holding.uses.some(isGone)) return;
  const uses = holding.uses.filter((use) => !isGone(use));
  saveUses(context, holding, uses);
  if (!('package_id' in holding) || holding.type !== 'finished' || holding.deleted) return;
  if (!isExpired(holding, dayOf(context.now))) resumePackage(context, holding);
}

/** The package or membership that pays for a spot. */
export const holdingOf = (
  context: Context,
  { client_package_id, client_membership_id }: PaidWith,
): Holding | undefined =>
  clientPackages(context).find(client_package_id) ?? clientMemberships(context).find(client_membership_id);

/** What pays for a spot that isn't reconciled yet. Undefined if it was deleted, or that day is never paid. */
export function currentlyPaying(
  context: Context,
  booking: PaidWith & { readonly client_id: string },
  event: BookedEvent & { readonly cancelled: 0 | 1 },
): Holding | undefined {
  const holding = holdingOf(context, booking);
  if (!holding || isDeleted(holding)) return undefined;
  if ('package_id' in holding) return holding;
  const use = holding.uses.find(isFor(holding, event, booking.client_id));
  // The credit of a cancelled event was given back, but pays again if the event is reinstated.
  const isPaying = use ? stillPaysFor(holding, use) : event.cancelled || wouldPayFor(holding, event);
  return isPaying ? holding : undefined;
}

export function nameOfPayingHolding(context: Context, booking: PaidWith): string | undefined {
  const holding = holdingOf(context, booking);
  return holding && nameOf(holding);
}

export function saveUses(context: Context, holding: Holding, uses: readonly CreditUse[]): void {
  const holdings = 'package_id' in holding ? clientPackages(context) : clientMemberships(context);
  holdings.change(holding.id, { uses });
}

export function finishIfUsedUp(context: Context, id: string): void {
  const holding = clientPackages(context).get(id);
  if (!hasCredits(holding)) finishPackage(context, holding);
}
