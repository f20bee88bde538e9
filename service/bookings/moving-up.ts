import { expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import { LATER, bookingPaymentFor } from '../booking-payments/pay-to-book.ts';
import { factsFor, termsOf } from '../booking-payments/payment-options.ts';
import { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { wordsOf } from '../core/words.ts';
import { wordOf, defaultPriceOf, events, isWaiting, slotOf, spotsLeft } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { NO_LONGER_WAITING, notify, locationText } from '../events/notify.ts';
import { daysWriter } from '../events/series-words.ts';
import { isPending, paymentsForItem } from '../finances/ledger.ts';
import type { Credit } from '../packages/pay-with-credits.ts';
import { canMoveUp } from './booking-rules.ts';
import { book, bookingOfClient } from './change-bookings.ts';
import { clashesOf } from './client-clashes.ts';

/** A message about one class. Equal ones about a series are sent as a single message. */
interface WaitingNews {
  readonly event: Stored<Event>;
  readonly clientId: string;
  readonly text: { readonly says: string; readonly more: string };
}

/**
 * Gives all free spots to the clients who have waited longest, and tells each client once for a whole series. This
 * happens every minute, and at once if a request that frees a spot calls it. Call it last, so that no client gets a spot
 * in a class that the same request moves or removes.
 */
export function moveUp(context: Context): void {
  // The business gives the spots, even if it was a client who has just cancelled.
  const business = Context.asOwner(context.service, context.business.id);
  const now = timeOf(context.now);
  const isMeant = ({ waiting_list, date }: Event) => waiting_list.length > 0 && date > now;
  const news: WaitingNews[] = [];
  for (const event of events(business).where(isMeant)) news.push(...fillClass(business, event));
  const keyOf = ({ event, clientId, text }: WaitingNews) => {
    // Each payment gets its own message.
    const isPaid = event.bookings.some((one) => one.client_id === clientId && one.booked_paid);
    return JSON.stringify([isPaid ? event.id : (event.series ?? event.id), clientId, text]);
  };
  for (const same of Map.groupBy(news, keyOf).values()) {
    const all = same.map(({ event }) => event);
    const [first] = same;
    if (first) notifyWaitingClient(business, all, first.clientId, first.text);
  }
}

/**
 * Clients who didn't agree to the class as it is now, or can't pay, lose their turn. Clients who can't come or
 * book at the moment keep waiting.
 */
function fillClass(context: Context, event: Stored<Event>): readonly WaitingNews[] {
  const news: WaitingNews[] = [];
  let filled = event;
  for (const clientId of event.waiting_list) {
    if (spotsLeft(filled) === 0) break;
    if (!canMoveUp(context, clientId, filled)) continue;
    const payment = isWaiting(filled, clientId) ? bookingPaymentFor(context, clientId, filled) : null;
    const terms = filled.waiting_terms?.[clientId];
    if (!payment) {
      const reason = lostTurnReason(context, filled, clientId);
      const more = `A spot opened up for you, but ${reason}. You can still book a free spot or join the list again.`;
      news.push({ event: filled, clientId, text: { says: NO_LONGER_WAITING, more } });
      filled = events(context).change(filled.id, {
        waiting_list: filled.waiting_list.filter((id) => id !== clientId),
        waiting_failed: [...filled.waiting_failed, clientId],
      });
    } else if (clashesOf(context, clientId, filled).length > 0) {
      // Notify only once. The client may want to cancel the other booking.
      if (terms?.has_missed) continue;
      news.push({ event: filled, clientId, text: MISSED });
      const missed = { slot: slotOf(filled), ...terms, has_missed: true } as const;
      const waiting_terms = { ...filled.waiting_terms, [clientId]: missed };
      filled = events(context).change(filled.id, { waiting_terms });
    } else {
      // Clients added by staff haven't read a price, so they pay when the class is reconciled.
      const isPaidNow = payment.credit !== undefined || terms?.price !== undefined;
      filled = book(context, filled, clientId, isPaidNow ? payment : LATER);
      news.push({ event: filled, clientId, text: spotText(context, filled, clientId, payment.credit) });
    }
  }
  return news;
}

/** Why a client can't get a spot on the terms that they agreed to, as the end of a sentence. */
function lostTurnReason(context: Context, event: Stored<Event>, clientId: string): string {
  if (!isWaiting(event, clientId)) return 'the class has been moved since you joined';
  const facts = factsFor(context, clientId, event);
  const agreed = event.waiting_terms?.[clientId];
  const [credit] = termsOf(facts).credits;
  if (credit?.renewal)
    return `it would have used the last credit from ${credit.name}, which then renews for ${context.price(credit.renewal.price)}`;
  if (agreed?.credit) return `you can no longer pay for it with ${agreed.credit}`;
  if (facts.cost <= (agreed?.price ?? Infinity)) return 'you had no way to pay for it';
  const before = agreed?.price ? `, not ${context.price(agreed.price)}` : '';
  return `it now costs ${context.price(facts.cost)}${before}`;
}

const MISSED = {
  says: 'You missed a spot',
  more: 'You are already booked at that time. You are still on the waiting list.',
};

/** Tells a client from the waiting list that they now have a spot, and what it costs. */
export function spotText(
  context: Context,
  event: Stored<Event>,
  clientId: string,
  credit?: Credit,
): WaitingNews['text'] {
  const more = [
    locationText(context, [event]),
    'You were on the waiting list and now have a spot.',
    credit ? creditText(credit) : costText(context, event, bookingOfClient(event, clientId)),
  ];
  return { says: `Your ${wordOf(event)} has been booked`, more: more.filter(Boolean).join(' ') };
}

/**
 * Tells a client what happened on the waiting list, by email and text message if the business has turned them
 * on.
 */
export function notifyWaitingClient(
  context: Context,
  about: Stored<Event> | readonly Stored<Event>[],
  clientId: string,
  text: { readonly says: string; readonly more?: string },
): void {
  const news = { ...text, isImportant: true, days: daysWriter(context) };
  notify(context, about, [clientId], { ...news, notice: 'email_clients_move_from_waiting_list' });
  notify(context, about, [clientId], { ...news, notice: 'sms_notify_waiting_list_come_off', type: 'sms' });
}

function creditText({ name, left, renewal }: Credit): string {
  const used = `It is paid for with ${left < 0 ? 'your' : '1 credit from'} ${name}.`;
  return renewal ? `${used} ${wordsOf(renewal.text)}` : used;
}

/** What a booking without a credit costs and how it was paid, in words for the client. */
function costText(context: Context, event: Event, booking: Booking): string {
  const price = defaultPriceOf(event);
  if (!price) return '';
  if (booking.booked_paid === 'online') {
    const isOnItsWay = paymentsForItem(context, booking).some(isPending);
    return `${context.price(price)} ${isOnItsWay ? 'will be' : 'has been'} taken from your stored payment method.`;
  }
  if (booking.booked_paid) return `${context.price(price)} has been taken from your balance.`;
  // Credits that can't be used to book yet, as the bank hasn't paid for them, can still pay when the class is reconciled.
  if (expectedFamilyHoldings(context, booking.client_id).has(booking.id)) return '';
  return `It costs ${context.price(price)}.`;
}
