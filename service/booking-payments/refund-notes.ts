import { addMoney } from '../../src/app/core/records/money.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { hidesPrices } from '../events/event-rights.ts';
import { isPending, payments, paymentsForItem, pendingIn, received } from '../finances/ledger.ts';
import { currentlyPaying, leftFor } from '../packages/pay-with-credits.ts';
import { nameOf } from '../packages/records.ts';
import { refundPreview } from '../packages/refund-item.ts';
import { costOwed } from './billed-bookings.ts';
import { paidAs, refund } from './settle.ts';

/** What a client gets back for a booking that ends: a credit or money. */
interface Refund {
  /** The name of the package or membership that gets its credit back. */
  readonly credit?: string;
  readonly toCard?: number;
  readonly toBalance?: number;
}

/**
 * Null if nothing is refunded. If the event is only cancelled, money isn't sent back: it stays in the client's balance.
 */
export function refundFor(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  isSentBack = true,
): Refund | null {
  const holding = currentlyPaying(context, booking, event);
  // Unlimited packages have no credits to give back, and those of a cancelled event were given back then.
  if (holding && holding.type !== 'cancelled' && !event.cancelled && leftFor(context, holding, event) >= 0)
    return { credit: nameOf(holding) };
  const paid = paidAs(context, booking);
  if (!paid) return null;
  // Only money that has arrived can be returned.
  const arrived = paid === 'online' ? addMoney(...paymentsForItem(context, booking).map(received)) : Infinity;
  // Only money from a card or bank account is refunded there, and only if it hasn't been spent since.
  const toCard = isSentBack ? refundPreview(context, booking, () => refund(context, event, booking)) : 0;
  const toBalance = Math.max(0, addMoney(Math.min(arrived, costOwed(context, booking)), -toCard));
  return toCard || toBalance ? { toCard, toBalance } : null;
}

/** The bank payments for a booking that are stopped on their way if it ends. */
export function stoppedFor(context: Context, event: Stored<Event>, booking: Booking): number {
  const pending = paymentsForItem(context, booking).filter(isPending);
  if (!pending.length) return 0;
  return context.service.store.preview(() => {
    refund(context, event, booking);
    return pendingIn(pending.filter(({ id }) => !isPending(payments(context).get(id))));
  });
}

export const stoppedText = (context: Context, amount: number): string =>
  amount ? `${paymentText(context, amount)} will not be collected from your account.` : '';

const keptText = (context: Context, amount: number): string =>
  amount ? `${paymentText(context, amount)} will still be collected, and stays as account credit.` : '';

const paymentText = (context: Context, amount: number) =>
  hidesPrices(context) ? 'The payment' : context.price(amount);

/**
 * Returns a function that tells each client of events that end about their money and credits: "You get back 1 credit from
 * Gold.", or "". Call this before they end.
 */
export function refundNotes(
  context: Context,
  ending: readonly Stored<Event>[],
  isSentBack = true,
): (clientId: string) => string {
  const refunds = ending.flatMap((event) =>
    event.bookings
      .filter(({ is_reconciled }) => !is_reconciled)
      .map((booking) => ({
        clientId: booking.client_id,
        refund: refundFor(context, event, booking, isSentBack),
        pending: isSentBack
          ? stoppedFor(context, event, booking)
          : pendingIn(paymentsForItem(context, booking)),
      })),
  );
  return (clientId) => {
    const own = refunds.filter((one) => one.clientId === clientId);
    const text = refundText(
      context,
      own.flatMap(({ refund }) => refund ?? []),
    );
    const pending = addMoney(...own.map((one) => one.pending));
    const pendingText = isSentBack ? stoppedText(context, pending) : keptText(context, pending);
    return [text && `You get back ${text}.`, pendingText].filter(Boolean).join(' ');
  };
}

/** "2 credits from Gold and $15.00 as account credit", or "" if nothing is refunded. */
export function refundText(context: Context, refunds: readonly Refund[]): string {
  const credits = Map.groupBy(
    refunds.flatMap(({ credit }) => credit ?? []),
    (name) => name,
  );
  const toCard = addMoney(...refunds.map((one) => one.toCard ?? 0));
  const toBalance = addMoney(...refunds.map((one) => one.toBalance ?? 0));
  return [
    ...[...credits].map(([name, { length }]) => `${counted(length, 'credit')} from ${name}`),
    moneyText(context, toCard, toBalance),
  ]
    .filter(Boolean)
    .join(' and ');
}

function moneyText(context: Context, toCard: number, toBalance: number): string {
  const isHidden = hidesPrices(context);
  if (isHidden && toCard && toBalance) return 'the payment, partly as account credit';
  const priced = (amount: number) => (isHidden ? 'the payment' : context.price(amount));
  return [toCard && priced(toCard), toBalance && `${priced(toBalance)} as account credit`]
    .filter(Boolean)
    .join(' and ');
}
