import { markup } from '../../src/app/core/records/markup.ts';
import { enumerated, lengthText } from '../../src/app/core/records/texts.ts';
import { takesMoney } from '../booking-payments/pay-to-book.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import { factsFor, termsOf, unpaidFor } from '../booking-payments/payment-options.ts';
import { FREE, isSameCredit } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { wordOf, defaultPriceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { ledgerOf, pendingIn } from '../finances/ledger.ts';
import { defaultPaymentMethod } from '../finances/stored-payment-methods.ts';
import { eventLocations } from '../settings/lists.ts';

export const costText = (context: Context, event: Event): string =>
  `This ${wordOf(event)} now costs ${context.price(defaultPriceOf(event))}.`;

/**
 * Why the client's packages or memberships can't pay for this yet (markup), or "" if nothing is owed for
 * them.
 */
export function unpaidText(context: Context, event: Stored<Event>): string {
  const names = enumerated(unpaidFor(context, context.self, event));
  if (!names) return '';
  const days =
    pendingIn(ledgerOf(context, context.self).payments) > 0 ? ' Bank payments take a few days.' : '';
  return markup`You can book with ${names} once you have paid what you owe.${days}`;
}

/**
 * When and where a class takes place, or where a session from a template takes place and how long it takes.
 */
function movedText(context: Context, event: Event): string {
  const place = eventLocations(context).find(event.location_id)?.name;
  if (!event.is_class) {
    const length = lengthText(event.duration / 60, 'minute');
    return event.session_type_id
      ? markup`This session now takes ${[length, place].filter(Boolean).join(' and is in ')}.`
      : '';
  }
  return markup`This class has been moved to ${[whenOf(event), place].filter(Boolean).join(', ')}.`;
}

const NOTHING_STORED = 'You no longer have a stored payment method.';

/** The current payment method. A family shares it, so a relative may have changed it. */
function payerText(context: Context): string {
  const { card, account } = defaultPaymentMethod(context, context.self) ?? {};
  if (card) return `You now pay with the credit card ending in ${card.ccnumber}.`;
  return account ? `You now pay with the bank account ending in ${account.account_no}.` : NOTHING_STORED;
}

/** The app sends `seen` back once the client has read it. Until then, booking fails with `refusal`. */
interface Notice {
  readonly seen: string;
  readonly refusal: string;
}

/**
 * Everything that a client must have read before booking: with a `way`, only the notices for that payment
 * method. Clients who pay money also read about credits that they could use instead.
 */
export function bookingNotices(
  context: Context,
  event: Stored<Event>,
  way?: BookingPayment,
): readonly Notice[] {
  const { credits } = termsOf(factsFor(context, context.self, event));
  const used = way ? credits.filter((credit) => isSameCredit(credit, way)) : credits;
  const forMoney = [
    ...credits.map(({ name }) => markup`You can now book this ${wordOf(event)} with ${name}.`),
    credits.length > 0 ? '' : unpaidText(context, event),
  ];
  const texts = [
    movedText(context, event),
    // How long a session takes isn't known yet when the client asks for its payment options.
    event.is_class && (!way || isSameCredit(way, FREE)) ? costText(context, event) : '',
    ...(!way || takesMoney(way) ? forMoney : []),
    !way || way.mode === 'pay_with_card' ? payerText(context) : '',
  ].filter(Boolean);
  // The payment options already show how the renewal is paid.
  const renewals = used.flatMap(({ renewal }) =>
    renewal
      ? {
          seen: renewal.text,
          refusal: `Last credit: the package renews for ${context.price(renewal.price)}`,
        }
      : [],
  );
  return [...texts.map((text) => ({ seen: text, refusal: text })), ...renewals];
}

/** Refuses a booking if the client hasn't `seen` all of its notices. Skipped if `seen` is undefined. */
export function requireSeenNotices(
  context: Context,
  event: Stored<Event>,
  way: BookingPayment,
  seen: unknown,
): void {
  if (seen === undefined) return;
  const known = new Set<unknown>(Array.isArray(seen) ? seen : []);
  // The client has added a payment method while booking.
  if (known.has(NOTHING_STORED)) known.add(payerText(context));
  const missing = bookingNotices(context, event, way).find((notice) => !known.has(notice.seen));
  if (missing) throw refuse(missing.refusal);
}
