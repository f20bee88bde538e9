import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { counted, enumerated } from '../../src/app/core/records/texts.ts';
import { chargeFor } from '../booking-payments/billed-bookings.ts';
import { expectedFamilyPayers } from '../booking-payments/default-payer.ts';
import { FREE, settle } from '../booking-payments/settle.ts';
import { changeBooking, bookingOfClient } from '../bookings/change-bookings.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { isVisible } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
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
import type { Booking } from '../events/event-record.ts';
import { forgetClient } from '../events/removed-people.ts';
import { accountOf } from '../finances/account-of.ts';
import { closeBooks, debtOf, keepPayerDetails, payerDetails } from '../finances/former-clients.ts';
import { balanceOf, BOOKS, chargedIn, ledgerOf } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { removeAnswers } from '../forms/client-form.ts';
import { removeDocuments } from '../forms/documents.ts';
import { packageCredits } from '../packages/credits.ts';
import { holdingOf } from '../packages/pay-with-credits.ts';
import { clientMemberships, clientPackages, isRunning, leftText } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import type { Renewal } from '../packages/renewal.ts';
import { outcomeFor, defaultDecision } from '../reconciling/decision.ts';
import { reconcileSpot } from '../reconciling/reconcile-spots.ts';

/**
 * A client can't remove a family member with a booking that is too late to cancel, as it won't be refunded.
 */
function checkBookings(context: Context, client: Stored<Client>): void {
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
function checkPaid(context: Context, client: Stored<Client>, settled: number, owedBefore: number): void {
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

/** Refuses the request until it contains what is owed and what will be lost, so that the user is asked first. */
function checkSeen(
  context: Context,
  client: Stored<Client>,
  { settled, uncovered, renewals }: RemovalCosts,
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
  const sum = canSeeFinances ? owing || settled || priceOf(renewals) || uncovered : 0;
  const losses = [heldText(context, client, credit), familyText(context, client)]
    .filter(Boolean)
    .join('<br/>');
  const { owing_seen, losses_seen = '' } = request;
  if ((!sum || numberOf(owing_seen) === sum) && losses_seen === losses) return;
  const money = [
    renewals.length && markup`${name}'s past bookings use the family's last credit.`,
    ...renewals.map(({ text }) => text),
    (owing || settled) && debtText(context, client, owing, settled),
    uncovered &&
      markup`The family's bookings that use ${name}'s credits will then cost ${context.price(uncovered)}.`,
  ];
  const texts = [sum && money.filter(Boolean).join(' '), losses];
  throw refuse(texts.filter(Boolean).join('<br/>'), { owing: sum, losses });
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

/** The cost of the family's upcoming bookings that this client's credits would have paid for. */
function costWithoutCredits(context: Context, client: Stored<Client>): number {
  const payers = expectedFamilyPayers(context, client.id);
  const isCovered = ({ id, client_id }: Booking) =>
    client_id !== client.id && payers.get(id)?.client_id === client.id;
  const now = timeOf(context.now);
  const costs = events(context)
    .where(({ date }) => date > now)
    .flatMap((event) =>
      event.bookings.filter(isCovered).map((booking) => chargeFor(context, event, booking)),
    );
  return addMoney(...costs);
}

const priceOf = (renewals: readonly Renewal[]) => addMoney(...renewals.map(({ price }) => price));

/** Removes a client, once the user has read what is owed and what will be lost. */
export function removeRequestedClient(context: Context, client: Stored<Client>, request: Fields): void {
  settleBeforeRemoval(context, client, request);
  removeClient(context, client);
  moveUp(context);
}

/** Charges the client for past bookings, and refuses the request if something prevents the removal. */
function settleBeforeRemoval(context: Context, client: Stored<Client>, request: Fields): void {
  if (context.isRestrictedBy(TrainerConstants.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION))
    throw refuse(NOT_ALLOWED);
  if (context.isClient) checkBookings(context, client);
  const before = ledgerOf(context, client.id);
  // Call this first, as the client's packages don't renew afterwards.
  const uncovered = costWithoutCredits(context, client);
  const renewals = settlePast(context, client);
  const charged = addMoney(chargedIn(ledgerOf(context, client.id)), -chargedIn(before));
  const settled = Math.max(0, addMoney(charged, -priceOf(renewals)));
  if (context.isClient) checkPaid(context, client, settled, -balanceOf(before));
  // What was paid for these is lost too, or counts towards what is owed.
  freeUpcomingBookings(context, client.id);
  checkSeen(context, client, { settled, uncovered, renewals }, request);
}

/**
 * Reconciles past bookings while the client's packages still exist, including family members' bookings paid
 * from them. Returns the family's packages that are renewed by it.
 */
function settlePast(context: Context, { id }: Stored<Client>): readonly Renewal[] {
  const renewals: Renewal[] = [];
  const now = timeOf(context.now);
  // Don't renew the packages of a client who is being removed.
  const renewing = clientPackages(context).where((one) => one.client_id === id && one.renew === 1);
  for (const holding of renewing) clientPackages(context).change(holding.id, { renew: 0 });
  const isOpen = ({ client_id, is_reconciled }: Booking) =>
    !is_reconciled && (client_id === id || accountOf(context, client_id) === id);
  const past = events(context)
    .where(({ date }) => date <= now)
    .flatMap((event) => event.bookings.filter(isOpen).map((booking) => ({ event, booking })));
  for (const { event, booking } of past) {
    const decision = defaultDecision(context, event, booking);
    const { client_package_id, client_membership_id } = outcomeFor(context, decision, booking);
    if (booking.client_id !== id && !client_package_id && !client_membership_id) continue;
    const renewal = client_package_id && decision.payer?.renewal;
    if (renewal) renewals.push(renewal);
    const close = () => reconcileSpot(context, event, booking, decision);
    const { bookings } = changeBooking(context, event, booking.id, close);
    if (bookings.every(({ is_reconciled }) => is_reconciled))
      events(context).change(event.id, { reconcile_status: '2' });
  }
  return renewals;
}

/** Makes upcoming bookings free, and returns their credits to the family. */
function freeUpcomingBookings(context: Context, clientId: string): void {
  const now = timeOf(context.now);
  for (const event of events(context).where((one) => isBooked(one, clientId) && one.date > now)) {
    const { id, is_reconciled } = bookingOfClient(event, clientId);
    if (!is_reconciled) changeBooking(context, event, id, (booking) => settle(context, event, booking, FREE));
  }
}

/** Family members' bookings that were paid with this client's credits stay reconciled. */
function keepPaidBookings(context: Context, clientId: string): void {
  const isPaid = (booking: Booking) =>
    booking.is_reconciled === 1 && holdingOf(context, booking)?.client_id === clientId;
  for (const event of events(context).where(({ bookings }) => bookings.some(isPaid)))
    for (const { id } of event.bookings.filter(isPaid))
      changeBooking(context, event, id, (booking) => ({ ...booking, is_payer_gone: 1 }));
}

/** Deletes everything about the client except what the business needs for its accounts. */
function removeClient(context: Context, client: Stored<Client>): void {
  const { store } = context.service;
  keepPaidBookings(context, client.id);
  closeBooks(context, client);
  if (events(context).where((event) => isBooked(event, client.id)).length)
    keepPayerDetails(context, client.id, payerDetails(client));
  for (const member of context.clients.where(
    ({ parent_family_account_id: parent }) => parent === client.id,
  )) {
    context.clients.change(member.id, { parent_family_account_id: null });
  }
  forgetClient(context, client.id);
  removeAnswers(context, client.id);
  removeDocuments(context, client.id);
  store.removeAbout(context.business.id, 'client_id', client.id, BOOKS);
  context.service.files.remove(client.photo_filename_webpath);
  context.clients.remove(client.id);
  context.accounts.forget(client.id);
}
