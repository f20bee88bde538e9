/*
 * Tells the user, before they unreconcile, what would be given back and what would stay. undoInfo
 * narrows the event's bookings to the reconciled ones whose settlement isn't final, and the same
 * list feeds the rows, the credit names and the notes. The helpers compare a booking with its
 * state before reconciling, or look up the payment added then. For users who can't see prices,
 * amounts become 0 or are left out of the wording.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { costOwed } from '../booking-payments/billed-bookings.ts';
import { paidAs } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { wordOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayReconcile, namesFor } from '../events/event-rights.ts';
import { amountOwed } from '../finances/ledger.ts';
import { isRecordedByHand, typeTitle } from '../finances/payment-types.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { renewalLeft } from '../packages/package-sale.ts';
import { nameOfPayingHolding } from '../packages/pay-with-credits.ts';
import type { PaidWith } from '../packages/pay-with-credits.ts';
import { clientPackages } from '../packages/records.ts';
import { isProviderConnected, refundPreview } from '../packages/refund-item.ts';
import { isSettlementFinal, paymentAdded, unreconcileSpot } from './reconcile-spots.ts';

/** Lists what unreconciling an event, or one spot in it, would and wouldn't undo. */
export function undoInfo(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  const nameOf = namesFor(context, event);
  // Without an id in the request the whole event is covered.
  const bookingId = text(request['event_client_id']);
  const settled = event.bookings.filter(
    (booking) =>
      booking.is_reconciled &&
      (!bookingId || booking.id === bookingId) &&
      !isSettlementFinal(context, booking),
  );
  // Names the packages or memberships that would get a credit back. Three bookings paid from
  // "Gold" give "Gold" once, and the text is empty if there are none.
  const returned = (kind: keyof PaidWith) => {
    const names = deductedWhenReconciling(settled, kind).map(
      (booking) => markup`${nameOfPayingHolding(context, booking)}`,
    );
    return [...new Set(names)].filter(Boolean).join(', ');
  };
  return {
    event_type: wordOf(event),
    reconcile_events_clients: settled.flatMap((booking) => {
      // A booking whose client is gone gets no row here, but it still counts in the notes, which
      // work from the same list.
      const client = context.clients.find(booking.client_id);
      const payment = paymentAdded(context, booking);
      if (!client) return [];
      return [
        {
          firstlast: nameOf(client),
          attendance: booking.attendance,
          client_package_id: booking.client_package_id,
          client_membership_id: booking.client_membership_id,
          charged: hidesPrices(context) ? 0 : costOwed(context, booking),
          payment_amount: hidesPrices(context) ? 0 : (payment?.amount ?? 0),
          clientpay_type: payment && isProviderConnected(context, payment) ? typeTitle(payment.type) : '',
        },
      ];
    }),
    package_note: returned('client_package_id'),
    membership_note: returned('client_membership_id'),
    kept_note: settled.some((booking) => paidAs(context, booking))
      ? 'What was paid when booking stays as it is.'
      : '',
    notes: [...renewalsLeft(context, settled), ...refunds(context, event, settled)],
  };
}

/** The bookings whose credit was only deducted when reconciling. */
const deductedWhenReconciling = (settled: readonly Booking[], kind: keyof PaidWith) =>
  settled.filter((booking) => booking[kind] && booking[kind] !== booking.before?.[kind]);

function renewalsLeft(context: Context, settled: readonly Booking[]): string[] {
  // The set makes a package that paid for several spots appear in a single note.
  const ids = new Set(
    deductedWhenReconciling(settled, 'client_package_id').map((booking) => booking.client_package_id),
  );
  return [...ids].flatMap((id) => {
    const holding = clientPackages(context).find(id);
    const next = holding && renewalLeft(context, holding);
    if (!next) return [];
    // The price comes from the charge as it stands now: if a renewal of $90 was corrected to $75
    // since, the note says $75.00. When nothing is owed the price is left out.
    const owing = amountOwed(context, next.charge_id, next.owing);
    const price = owing && !hidesPrices(context) ? ` for ${context.price(owing)}` : '';
    return [markup`${next.name} has already renewed${price}. That won't be undone.`];
  });
}

/** Describes refunds by payment type. Manual payments are only listed if part of the payment is kept. */
function refunds(context: Context, event: Stored<Event>, settled: readonly Booking[]): string[] {
  // Users without the right to take money get no notes about refunds.
  if (!context.allowed(TAKES_MONEY)) return [];
  const paid = settled.flatMap((booking) => {
    const payment = paymentAdded(context, booking);
    if (!payment) return [];
    const { type, amount } = payment;
    // The preview is handed the undo step itself, so this function keeps no second calculation of
    // the refund that could drift from it.
    const refunded = refundPreview(context, booking, () => unreconcileSpot(context, event, booking));
    // Cash of $20 that goes back in full is left out. Cash of $40 of which $20 goes back is
    // listed, since the other $20 is kept.
    return isRecordedByHand(type) && refunded === amount ? [] : [{ type, refunded }];
  });
  // Two card payments that give back $20 each become one note about $40.
  return [...Map.groupBy(paid, ({ type }) => type)].flatMap(([type, rows]) => {
    const refunded = addMoney(...rows.map((row) => row.refunded));
    const what = hidesPrices(context) ? 'Money' : context.price(refunded);
    if (refunded) return [markup`${what} will be refunded: ${typeTitle(type)}.`];
    // A total of 0 needs no note while the provider is connected. Otherwise the user has to know
    // that the money stays with the client as credit.
    if (isProviderConnected(context, { type })) return [];
    return [markup`${typeTitle(type)} is no longer connected. What was paid with it stays as credit.`];
  });
}
