import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { chargeFor } from '../booking-payments/billed-bookings.ts';
import { choicesFor, expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import { FREE, settle } from '../booking-payments/settle.ts';
import { changeBooking, bookingOfClient } from '../bookings/change-bookings.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, isBooked } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { forgetClient } from '../events/removed-people.ts';
import { accountOf } from '../finances/account-of.ts';
import { closeBooks, keepPayerDetails, payerDetails } from '../finances/former-clients.ts';
import { balanceOf, BOOKS, chargedIn, ledgerOf } from '../finances/ledger.ts';
import { removeAnswers } from '../forms/client-form.ts';
import { removeDocuments } from '../forms/documents.ts';
import { holdingOf } from '../packages/pay-with-credits.ts';
import { clientPackages } from '../packages/records.ts';
import type { Renewal } from '../packages/renewal.ts';
import { outcomeFor, defaultDecision } from '../reconciling/decision.ts';
import { reconcileSpot } from '../reconciling/reconcile-spots.ts';
import { checkBookings, checkPaid, checkSeen, priceOf } from './removal-checks.ts';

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
  const holdings = expectedFamilyHoldings(context, client.id);
  const renewals = settlePast(context, client);
  const uncovered = costWithoutCredits(context, client, holdings);
  const charged = addMoney(chargedIn(ledgerOf(context, client.id)), -chargedIn(before));
  const settled = Math.max(0, addMoney(charged, -priceOf(renewals)));
  if (context.isClient) checkPaid(context, client, settled, -balanceOf(before));
  // What was paid for these is lost too, or counts towards what is owed.
  freeUpcomingBookings(context, client.id);
  checkSeen(context, client, { settled, uncovered, renewals }, request);
}

/** The cost of the family's other bookings that this client's credits would have paid for. */
function costWithoutCredits(
  context: Context,
  client: Stored<Client>,
  holdings: ReturnType<typeof expectedFamilyHoldings>,
): number {
  const isCovered = ({ id, client_id, is_reconciled }: Booking) =>
    !is_reconciled && client_id !== client.id && holdings.get(id)?.client_id === client.id;
  const costs = events(context)
    .all()
    .flatMap((event) =>
      event.bookings.filter(isCovered).map((booking) => chargeFor(context, event, booking)),
    );
  return addMoney(...costs);
}

/**
 * Reconciles past bookings while the client's packages still exist, including family members' bookings paid
 * from them. Returns the family's packages that are renewed by it.
 */
function settlePast(
  context: Context,
  { id, parent_family_account_id: parent }: Stored<Client>,
): readonly Renewal[] {
  const renewals: Renewal[] = [];
  const now = timeOf(context.now);
  // Don't renew the packages of a client who is being removed.
  const renewing = clientPackages(context).where((one) => one.client_id === id && one.renew === 1);
  for (const holding of renewing) clientPackages(context).change(holding.id, { renew: 0 });
  const isOpen = ({ client_id, is_reconciled }: Booking) =>
    !is_reconciled && (client_id === id || accountOf(context, client_id) === id);
  const past = events(context)
    .where(({ date }) => date <= now)
    .sort(byDate)
    .flatMap((event) => event.bookings.filter(isOpen).map((booking) => ({ event, booking })));
  for (const { event, booking } of past) {
    const defaults = defaultDecision(context, event, booking);
    // The client loses these credits, so nobody has to choose one. Those of a family member stay with the family.
    const choice = parent ? undefined : choicesFor(context, event, booking)[0];
    const decision = { ...defaults, credit: defaults.credit ?? choice ?? null };
    const outcome = outcomeFor(context, decision, booking);
    const isDeducted = outcome.client_package_id || outcome.client_membership_id;
    if (booking.client_id !== id && !isDeducted) continue;
    const renewal = outcome.client_package_id && decision.credit?.renewal;
    if (renewal) renewals.push(renewal);
    const reconcile = () => reconcileSpot(context, event, booking, outcome);
    const { bookings } = changeBooking(context, event, booking.id, reconcile);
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
