import { markup } from '../../src/app/core/records/markup.ts';
import { lengthText } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { ledgerOf, pendingTotal } from '../finances/ledger.ts';
import { payingWay } from '../finances/stored-ways.ts';
import { eventLocations } from '../settings/lists.ts';
import { factsFor, termsOf, unpaidFor } from './booking-terms.ts';
import { priceOf } from './event-record.ts';
import type { Event } from './event-record.ts';
import { wordOf } from './notices.ts';
import { takesMoney } from './pay-to-book.ts';
import type { Way } from './pay-to-book.ts';
import { isSamePayer } from './settle.ts';

export const costText = (context: Context, event: Event): string =>
  `This ${wordOf(event)} costs ${context.price(priceOf(event))} by now.`;

/** Why what the client holds can't pay for this yet (markup); "" where nothing is owed for it. */
export function unpaidText(context: Context, clientId: string, event: Stored<Event>): string {
  const names = unpaidFor(context, clientId, event).join(', ');
  if (!names) return '';
  const days = pendingTotal(ledgerOf(context, clientId)) > 0 ? ' Your bank takes some days for that.' : '';
  return markup`What is owed has to be paid before you can book with ${names}.${days}`;
}

/** When and where a class takes place; of a ready-made session how long it takes, and where. */
function movedText(context: Context, event: Event): string {
  const place = eventLocations(context).find(event.location_id)?.name;
  if (!event.is_class) {
    const length = lengthText(event.duration / 60, 'minute');
    return event.session_type_id
      ? markup`This session takes ${[length, place].filter(Boolean).join(', at ')} by now.`
      : '';
  }
  return markup`This class has been moved to ${[whenOf(event), place].filter(Boolean).join(', ')}.`;
}

const NOTHING_STORED = 'You have nothing stored to pay with any more.';

/** A family shares what it has stored: somebody else may have changed it. */
function payerText(context: Context, clientId: string): string {
  const { card, account } = payingWay(context, clientId) ?? {};
  if (card) return `You pay with the credit card ending in ${card.ccnumber} by now.`;
  return account ? `You pay with the bank account ending in ${account.account_no} by now.` : NOTHING_STORED;
}

/** `seen` is what the app sends back once the client has read it, `refusal` what they are told until then. */
interface Notice {
  readonly seen: string;
  readonly refusal: string;
}

/**
 * What clients read before they book, each sentence worded as the refusal for who doesn't know it yet. The permission brings
 * all of them; for a `way` to pay these are the ones that matter to it. Nobody pays money past a credit that they don't know of.
 */
export function bookingNotices(
  context: Context,
  clientId: string,
  event: Stored<Event>,
  way?: Way,
): readonly Notice[] {
  const { credits } = termsOf(factsFor(context, clientId, event));
  const used = way ? credits.filter((credit) => isSamePayer(credit, way)) : credits;
  const forMoney = [
    // The permission for a session doesn't know yet how long that takes.
    event.is_class ? costText(context, event) : '',
    ...credits.map(({ name }) => markup`This ${wordOf(event)} can be booked with ${name} by now.`),
    credits.length > 0 ? '' : unpaidText(context, clientId, event),
  ];
  const texts = [
    movedText(context, event),
    ...(!way || takesMoney(way) ? forMoney : []),
    !way || way.mode === 'pay_with_card' ? payerText(context, clientId) : '',
  ].filter(Boolean);
  // The ways to pay say how it is paid.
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

/** Refuses whatever is new to the client, where a request says what they have `seen`. */
export function requireSeenNotices(context: Context, event: Stored<Event>, way: Way, seen: unknown): void {
  if (seen === undefined) return;
  const self = context.clientId ?? '';
  const known = new Set<unknown>(Array.isArray(seen) ? seen : []);
  // Who had nothing stored has given it on the way.
  if (known.has(NOTHING_STORED)) known.add(payerText(context, self));
  const news = bookingNotices(context, self, event, way).find((notice) => !known.has(notice.seen));
  if (news) throw refuse(news.refusal);
}
