import { sessionTemplates } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { payerOf } from '../finances/former-clients.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { creditsOn, isExpired, packageCredits, paysStill } from './credits.ts';
import { renewPackage, resumePackage } from './package-sale.ts';
import { clientMemberships, clientPackages, nameOf } from './records.ts';
import type { CreditUse, Holding } from './records.ts';
import { renewalOf } from './renewal.ts';
import type { Renewal } from './renewal.ts';
import { tellOfCredits, tellOfEnd } from './running-out.ts';

/** What pays for a place in an event, as the event's bookings name it. */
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

/** Somebody else may have ended or deleted what a screen still offers. */
export const ENDED = 'This package or membership can no longer be used.';

/** The event that is paid for. */
interface Booked {
  readonly id: string;
  readonly date: string;
  readonly is_class: 0 | 1;
  readonly description: string;
  readonly session_type_id: string;
}

/** One that is over still pays for what took place in its time. */
const isValid = (held: Holding) => held.type !== 'cancelled' && !('deleted' in held && held.deleted);

/**
 * Returns the family's packages and memberships that can pay for a client's spot, in the order in which they are used:
 * unlimited ones first, last credits that renew a package at the end.
 */
export function creditsFor(context: Context, clientId: string, event: Booked): readonly Credit[] {
  const isShared = onAccountOf(context, clientId);
  const rank = ({ left, renewal }: Credit) => (renewal ? 2 : left < 0 ? 0 : 1);
  return [...clientMemberships(context).all(), ...clientPackages(context).all()]
    .filter((held) => isShared(held) && isValid(held))
    .map((held) => {
      const renewal = 'package_id' in held ? renewalOf(context, held, event.is_class === 1) : null;
      return { ...paidWith(held), name: nameOf(held), left: leftFor(context, held, event), renewal };
    })
    .filter(({ left }) => left !== 0)
    .toSorted((a, b) => rank(a) - rank(b));
}

/** Returns the credit that pays for a spot by default, or undefined for money. One with a renewal only pays if that `isRead`. */
export const defaultCredit = (
  credits: readonly Credit[],
  isRead: (renewal: Renewal) => boolean,
): Credit | undefined => credits.find(({ renewal }) => !renewal || isRead(renewal));

/** Whether somebody has to choose between packages and memberships. */
export const hasBothKinds = (credits: readonly PaidWith[]) =>
  new Set(credits.map(({ client_package_id }) => client_package_id === null)).size > 1;

export const leftFor = (context: Context, held: Holding, { is_class, date }: Booked) =>
  creditsOn(held, Boolean(is_class), date.slice(0, 10), dayOf(context.now));

export const paidWith = (held: Holding): PaidWith => ({
  client_package_id: 'package_id' in held ? held.id : null,
  client_membership_id: 'membership_id' in held ? held.id : null,
});

/**
 * Pays for a client's place in an event with a credit of the package or membership that the booking names; without one
 * it does nothing, and an event that has its credit takes no second. Refused when none is left for that day.
 */
export function takeCredit(context: Context, clientId: string, booking: PaidWith, event: Booked): void {
  const held = holdingOf(context, booking);
  if (!held) return;
  const isTheirs = onAccountOf(context, clientId)(held);
  if (isTheirs && held.uses.some(isFor(held, event, clientId))) return;
  if (!isTheirs || !isValid(held)) throw refuse(ENDED);
  if (!leftFor(context, held, event)) throw refuse('No credits are left for this booking.');
  const member = held.client_id === clientId ? undefined : clientId;
  saveUses(context, held, [...held.uses, useOf(context, event, member)]);
  if (!('package_id' in held)) return;
  tellOfCredits(context, clientPackages(context).get(held.id));
  finishIfUsedUp(context, held.id);
}

/** Several of a family can be in one event, each with a credit. */
const isFor =
  (held: Holding, event: { readonly id: string }, clientId = held.client_id) =>
  ({ event_id, client_id = held.client_id }: CreditUse) =>
    event_id === event.id && client_id === clientId;

/** With a `member` it is for another one of the family than who holds the package or membership. */
export function useOf(context: Context, event: Booked, member?: string): CreditUse {
  const what = event.description || (sessionTemplates(context).find(event.session_type_id)?.name ?? '');
  const person = member && payerOf(context, member);
  return {
    event_id: event.id,
    is_class: event.is_class,
    date: event.date,
    description: [what, person && fullName(person)].filter(Boolean).join(', '),
    ...(member && { client_id: member }),
  };
}

/** What has given a credit for an event knows when that takes place: it counts for the period of that day. */
export function moveCredit(context: Context, booking: PaidWith, event: Booked): void {
  const held = holdingOf(context, booking);
  if (!held?.uses.some(({ event_id }) => event_id === event.id)) return;
  const moved = (use: CreditUse) => (use.event_id === event.id ? useOf(context, event, use.client_id) : use);
  saveUses(context, held, held.uses.map(moved));
}

/** Gives back what `takeCredit` took for this event, if it did. */
export function giveBackCredit(
  context: Context,
  booking: PaidWith & { readonly client_id?: string },
  event: { readonly id: string },
): void {
  const held = holdingOf(context, booking);
  if (!held) return;
  const isGone = isFor(held, event, booking.client_id);
  if (!held.uses.some(isGone)) return;
  const uses = held.uses.filter((use) => !isGone(use));
  saveUses(context, held, uses);
  if (!('package_id' in held) || held.type !== 'finished' || held.deleted) return;
  if (!isExpired(held, dayOf(context.now))) resumePackage(context, held);
}

/** The package or membership that pays for a place. */
export const holdingOf = (
  context: Context,
  { client_package_id, client_membership_id }: PaidWith,
): Holding | undefined =>
  clientPackages(context).find(client_package_id) ?? clientMemberships(context).find(client_membership_id);

/**
 * What pays for a place that isn't settled yet: nothing that was deleted since, nor a membership that was paused for that
 * time.
 */
export function payingNow(
  context: Context,
  booking: PaidWith & { readonly client_id: string },
  event: { readonly id: string },
): Holding | undefined {
  const held = holdingOf(context, booking);
  if (!held || ('deleted' in held && held.deleted)) return undefined;
  const use = held.uses.find(isFor(held, event, booking.client_id));
  const isPaying = 'package_id' in held || !use || paysStill(held, use, dayOf(context.now));
  return isPaying ? held : undefined;
}

export function payingName(context: Context, booking: PaidWith): string | undefined {
  const held = holdingOf(context, booking);
  return held && nameOf(held);
}

export function saveUses(context: Context, held: Holding, uses: readonly CreditUse[]): void {
  const holdings = 'package_id' in held ? clientPackages(context) : clientMemberships(context);
  holdings.change(held.id, { uses });
}

/** A package whose last credit is taken goes to the history, and is given anew if it renews itself. */
export function finishIfUsedUp(context: Context, id: string): void {
  const held = clientPackages(context).get(id);
  if (packageCredits(held, true) || packageCredits(held, false)) return;
  clientPackages(context).change(id, { type: 'finished', renew: 0 });
  tellOfEnd(context, held);
  if (held.renew) renewPackage(context, held);
}
