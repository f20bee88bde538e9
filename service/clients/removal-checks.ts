import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { counted, enumerated } from '../../src/app/core/records/texts.ts';
import { isVisible } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { numberOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { cancelWindowFor } from '../events/booking-times.ts';
import { titleOf, events, isBooked } from '../events/event-record.ts';
import { debtOf } from '../finances/former-clients.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { packageCredits } from '../packages/credits.ts';
import { clientMemberships, clientPackages, isRunning, leftText } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import type { Renewal } from '../packages/renewal.ts';

/**
 * A client can't remove a family member with a booking that is too late to cancel, as it won't be refunded.
 */
export function checkBookings(context: Context, client: Stored<Client>): void {
  const now = timeOf(context.now);
  const late = events(context)
    .where((event) => isBooked(event, client.id) && event.date > now && !event.cancelled)
    .find((event) => cancelWindowFor(context, event, client.id).isClosed);
  if (late)
    throw refuse(
      markup`${fullName(client)} is booked for ${titleOf(context, late)}, ${whenOf(late)}, and it's too late to cancel. Please ask your trainer.`,
    );
}

/** A client can't remove a family member while money is owed for them. */
export function checkPaid(
  context: Context,
  client: Stored<Client>,
  settled: number,
  owedBefore: number,
): void {
  const name = fullName(client);
  // Not charged yet, so the client can't pay it.
  if (settled)
    throw refuse(
      markup`${context.price(settled)} hasn't been charged yet for ${name}'s past bookings. Please ask your trainer.`,
    );
  // Leaves out renewals, which aren't charged yet either.
  const due = Math.min(owedBefore, -balanceOf(ledgerOf(context, client.id)));
  // Payments aren't assigned to single family members, so the whole balance has to be paid.
  if (due > 0 && debtOf(context, client))
    throw refuse(markup`${context.price(due)} is still owed, including for ${name}. Please pay it first.`);
}

/** What the removal charges: for past bookings, for others that used the client's credits, and for renewals. */
interface RemovalCosts {
  readonly settled: number;
  readonly uncovered: number;
  readonly renewals: readonly Renewal[];
}

export const priceOf = (renewals: readonly Renewal[]) => addMoney(...renewals.map(({ price }) => price));

/** Refuses the request until it contains what is owed and what will be lost, so that the user is asked first. */
export function checkSeen(
  context: Context,
  client: Stored<Client>,
  costs: RemovalCosts,
  request: Fields,
): void {
  // Clients have paid already, see `checkPaid`.
  const owing = context.isClient ? 0 : debtOf(context, client);
  // A family's credit stays with the master account.
  const credit = client.parent_family_account_id ? 0 : balanceOf(ledgerOf(context, client.id));
  const name = fullName(client);
  const canSeeFinances = context.isClient || SEES_MONEY.some((right) => context.allowed(right));
  if ((owing || credit > 0) && !canSeeFinances) {
    const reason = owing ? markup`Money is still owed for ${name}` : markup`${name} has money in credit`;
    throw refuse(`${reason}. Please ask someone with access to Finances.`);
  }
  const charged = owing || costs.settled || priceOf(costs.renewals);
  const sum = canSeeFinances ? addMoney(charged, costs.uncovered) : 0;
  const losses = [heldText(context, client, credit), familyText(context, client)]
    .filter(Boolean)
    .join('<br/>');
  const { owing_seen, losses_seen = '' } = request;
  if ((!sum || numberOf(owing_seen) === sum) && losses_seen === losses) return;
  const texts = [sum && costText(context, client, owing, costs), losses];
  throw refuse(texts.filter(Boolean).join('<br/>'), { owing: sum, losses });
}

/** Says what is owed, and what the removal costs the family. */
function costText(
  context: Context,
  client: Stored<Client>,
  owing: number,
  { settled, uncovered, renewals }: RemovalCosts,
): string {
  const name = fullName(client);
  const texts = [
    renewals.length && markup`${name}'s past bookings use the family's last credit.`,
    ...renewals.map(({ text }) => text),
    (owing || settled) && debtText(context, client, owing, settled),
    uncovered &&
      markup`The family's bookings that use ${name}'s credits will then cost ${context.price(uncovered)}.`,
  ];
  return texts.filter(Boolean).join(' ');
}

/** Names the packages, memberships and money in credit that are lost, or returns "". */
function heldText(context: Context, client: Stored<Client>, credit: number): string {
  const isTheirs = (holding: ClientPackage | ClientMembership) =>
    holding.client_id === client.id && isRunning(holding);
  const leftIn = (holding: ClientPackage) => {
    const counts = [packageCredits(holding, false), packageCredits(holding, true)];
    return leftText(counts.includes(-1) ? -1 : counts.reduce((sum, count) => sum + count));
  };
  const items = [
    ...clientPackages(context)
      .where(isTheirs)
      .map((holding) => `the package ${holding.name} (${leftIn(holding)})`),
    ...clientMemberships(context)
      .where(isTheirs)
      .map((holding) => `the membership ${holding.membership_name}`),
    ...(credit > 0 ? [`${context.price(credit)} in credit`] : []),
  ];
  return items.length ? markup`${fullName(client)} will lose <b>${enumerated(items)}</b>.` : '';
}

/** Names the family members who are left without their master account, or returns "". */
function familyText(context: Context, { id }: Stored<Client>): string {
  const members = context.clients.where(({ parent_family_account_id: parent }) => parent === id);
  const names = members.filter((member) => isVisible(context, member)).map(fullName);
  const hidden = members.length - names.length;
  if (hidden) names.push(counted(hidden, 'other client'));
  return names.length
    ? markup`<b>${enumerated(names)}</b> will no longer be in a family, which can't be undone. They can only sign in with a login of their own.`
    : '';
}

/**
 * Describes what is owed. `settled` is the part that is only charged by the removal, and may be covered by
 * the balance.
 */
function debtText(context: Context, client: Stored<Client>, owing: number, settled: number): string {
  if (!owing)
    return markup`<b>${context.price(settled)}</b> for past bookings will be paid from their balance.`;
  const debt = client.parent_family_account_id
    ? markup`<b>${context.price(owing)}</b> is still owed for ${fullName(client)}`
    : markup`${fullName(client)} still owes <b>${context.price(owing)}</b>`;
  if (!settled) return `${debt}.`;
  const share = settled < owing ? markup`, including ${context.price(settled)}` : '';
  return `${debt}${share} for past bookings that aren't reconciled yet.`;
}
