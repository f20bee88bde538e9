/*
 * Assembles the data behind the reconciling form of an event: an entry for each booking whose
 * client exists, plus the choices that apply to the whole event. `reconcileData` checks access and
 * prepares one `entryWriter`, which loads what the bookings share and previews how their credits
 * would be used. Each entry then combines cost, balance, usable packages and memberships, and
 * payment types. Personal details are masked last, according to what the user may see of that
 * client.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import { ATTENDANCE } from '../../src/app/reconciling/settlement.ts';
import { chargeFor, costOwed } from '../booking-payments/billed-bookings.ts';
import { expectedHoldings } from '../booking-payments/default-credits.ts';
import { FREE, categoryOf, paidAs } from '../booking-payments/settle.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, knownIn, mayReconcile } from '../events/event-rights.ts';
import { accountOf } from '../finances/account-of.ts';
import { balanceOf, ledgers } from '../finances/ledger.ts';
import { isRecordedByHand, acceptedTypes } from '../finances/payment-types.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { membershipWriter } from '../packages/membership-writer.ts';
import { packageWriter } from '../packages/package-writer.ts';
import { paidWith, currentlyPaying, creditsFor, holdingOf } from '../packages/pay-with-credits.ts';
import type { Holding } from '../packages/records.ts';
import { renewalLine } from '../packages/renewal.ts';
import { eventLocations, paymentCategories } from '../settings/lists.ts';
import { paymentAdded } from './reconcile-spots.ts';

/** Lists the packages and memberships that can pay for a spot, including the one that already does. */
function holdingsFor(context: Context, event: Stored<Event>) {
  // Both writers are made once and reused for each booking. Memberships are written as of the day
  // of the event: the slice keeps '2026-03-09' from a date and time.
  const writePackage = packageWriter(context);
  const writeMembership = membershipWriter(context, event.date.slice(0, 10));
  return (booking: Booking, expected: Holding | undefined) => {
    const credits = creditsFor(context, booking.client_id, event, booking);
    // The set keeps the order of insertion, so the expected holding stays at the front of its list
    // below. Some of these can be empty; both lists drop them.
    const holdings = new Set([
      // The app suggests the first one. It is from a preview in which others have used its credits, so read it again.
      expected && holdingOf(context, paidWith(expected)),
      ...credits.map((credit) => holdingOf(context, credit)),
      currentlyPaying(context, booking, event),
    ]);
    return {
      packages: [...holdings].flatMap((holding) => {
        if (!holding || !('package_id' in holding)) return [];
        // A package that already pays for this spot gets no renewal note. For the others, the last
        // argument of `renewalLine` depends on whether the user may see prices.
        const isUsed = holding.id === booking.client_package_id;
        const credit = credits.find(({ client_package_id }) => client_package_id === holding.id);
        const renewal_note = isUsed ? '' : renewalLine(context, credit?.renewal, !hidesPrices(context));
        // The name is left out because `reconcileData` may hide it in the entry, and it would
        // otherwise still show here.
        return { ...omit(writePackage(holding), 'client_name'), renewal_note };
      }),
      memberships: [...holdings].flatMap((holding) =>
        holding && 'membership_id' in holding ? omit(writeMembership(holding), 'client_name') : [],
      ),
    };
  };
}

function paymentTypesFor(context: Context, { id }: Stored<Client>) {
  const stored = storedPaymentType(context, id);
  // A type that isn't recorded by hand is offered only if it is the one this client has stored, so
  // a client with nothing stored gets just those recorded by hand.
  const types = acceptedTypes(context).filter(({ value }) => isRecordedByHand(value) || value === stored);
  const kind = stored && (isInstantPayment(stored) ? 'credit card' : 'bank account');
  return {
    clientpay_type: stored ?? '',
    clientpay_text: stored ? markup`Use the stored ${kind}` : '',
    clientpay_text_type: kind ?? '',
    client_payment_types: Object.fromEntries(types.map(({ value, title }) => [value, title])),
  };
}

/** The number of payments to compare, as only those made since then matter. */
const LATEST = 20;

/** Returns a function that converts a booking for the form. Create it once per event, as it loads shared data. */
function entryWriter(
  context: Context,
  event: Stored<Event>,
): (booking: Booking, client: Stored<Client>) => object {
  const holdingsOf = holdingsFor(context, event);
  const withoutPrices = hidesPrices(context);
  const ledgerOf = ledgers(context);
  // Reconciled spots stay out of the preview, as they have been settled and must not claim credits
  // again.
  const open = event.bookings.filter(({ is_reconciled }) => !is_reconciled);
  // Family members share their credits, which may not last for all of them.
  const holdings = expectedHoldings(
    context,
    open.map((booking) => ({ event, booking })),
  );
  return (booking, client) => {
    const booked_paid = paidAs(context, booking);
    const holding = currentlyPaying(context, booking, event);
    const { client_package_id, client_membership_id } = holding ? paidWith(holding) : FREE;
    // A spot that is cancelled, reconciled, paid or covered by a holding shows what is owed on
    // record through `costOwed`. Only an open spot that nothing pays for yet is priced by
    // `chargeFor`.
    const isSettled = event.cancelled || booking.is_reconciled || booked_paid || holding;
    const cost = isSettled ? costOwed(context, booking) : chargeFor(context, event, booking);
    // `payments_seen` lists at most the last 20 payments of the client, so with 23 in the ledger
    // the first 3 are left out. `payNow` passes its request to `requireSeenPayments` before it
    // takes money. The email is that of the account behind the client, who may be somebody else,
    // such as a family member who pays.
    return {
      id: booking.id,
      event_id: event.id,
      event_client_id: booking.id,
      client_id: client.id,
      firstlast: fullName(client),
      photo_filename: client.photo_filename_webpath?.replace(ORIGIN_PLACEHOLDER, '') ?? '',
      color: client.color,
      charged: withoutPrices ? 0 : cost,
      client_balance: withoutPrices ? 0 : balanceOf(ledgerOf(client.id)),
      in_credit: booked_paid === 'in_credit' ? cost : 0,
      is_booked: booking.is_booked,
      booked_paid: booked_paid ? 1 : 0,
      client_package_id,
      membership_owing_id: client_membership_id,
      ...holdingsOf(booking, holdings.get(booking.id)),
      pays_money: holdings.has(booking.id) ? 0 : 1,
      is_reconciled: booking.is_reconciled,
      payment_added: withoutPrices ? 0 : (paymentAdded(context, booking)?.amount ?? 0),
      reconcile_header_text: booking.checkin === 'missed' ? 'Missed' : '',
      attendance: booking.attendance,
      checkin_attendance: booking.checkin,
      ...paymentTypesFor(context, client),
      client_email: context.clients.get(accountOf(context, client.id)).email,
      email_receipt: 0,
      payments_seen: ledgerOf(client.id)
        .payments.slice(-LATEST)
        .map(({ id }) => id),
      trainers_enable_reconcile_strict_credits: 0,
    };
  };
}

/**
 * Returns the form for an event the user may reconcile. Each entry is written in full and then
 * reduced: clients the user can see keep everything, those only known through the event lose their
 * email, and the rest also lose their name and photo.
 */
export function reconcileData(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  const [sees, isKnown] = [clientVisibilityTest(context), knownIn(context, event)];
  const entryOf = entryWriter(context, event);
  const entries = event.bookings.flatMap((booking) => {
    const client = context.clients.find(booking.client_id);
    // A booking without a client record is skipped, as there is nobody to name or charge.
    if (!client) return [];
    const entry = entryOf(booking, client);
    if (sees(client.id)) return [entry];
    const hidden = isKnown(client.id) ? {} : { firstlast: 'Another client', photo_filename: '' };
    // The order of the spreads matters: the masked values must come after `entry` to replace the
    // real ones.
    return [{ ...entry, ...hidden, client_email: '' }];
  });
  // With no entries, `event_clients` is absent rather than an empty list. In the categories, 0
  // comes first whatever the other ids are, since JavaScript puts integer keys in ascending order.
  // Removed categories aren't offered.
  return {
    ...(entries.length > 0 && { event_clients: entries }),
    attendance: ATTENDANCE,
    location_name: eventLocations(context).find(event.location_id)?.name ?? '',
    strict_balance_for_trainers: 0,
    payment_categories: {
      // The app suggests the first one if the event has none: no category.
      0: '',
      ...Object.fromEntries(
        paymentCategories(context)
          .where(({ is_removed }) => !is_removed)
          .map(({ id, name }) => [id, name]),
      ),
    },
    payment_category_id_from_teplate: categoryOf(context, event),
    disable_make_payment_on_reconcile_form: context.allowed(TAKES_MONEY) ? 0 : 1,
  };
}
