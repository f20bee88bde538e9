import { addMoney } from '../../src/app/core/records/money.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { paymentsForItem, received } from '../finances/ledger.ts';
import { currentlyPaying, leftFor } from '../packages/pay-with-credits.ts';
import { nameOf } from '../packages/records.ts';
import { refundPreview } from '../packages/refund-item.ts';
import type { Booking, Event } from './event-record.ts';
import { hidesPrices } from './event-rights.ts';
import { costFor, paidAs, refund } from './settle.ts';

/** What a client gets back for a booking that ends. */
interface GivenBack {
  /** The package or membership that gets its credit back. */
  readonly credit?: string;
  readonly toCard?: number;
  readonly toBalance?: number;
}

/** If money isn't refunded, it stays in the client's balance. */
export function givenBack(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  isRefunded = true,
): GivenBack {
  const holding = currentlyPaying(context, booking, event);
  // Unlimited packages have no credits to give back, and those of a cancelled event were given back then.
  if (holding && holding.type !== 'cancelled' && !event.cancelled && leftFor(context, holding, event) >= 0)
    return { credit: nameOf(holding) };
  const isPaid = paidAs(context, booking);
  if (!isPaid) return {};
  // Only money that has arrived can be returned.
  const arrived =
    isPaid === 'online' ? addMoney(...paymentsForItem(context, booking).map(received)) : Infinity;
  // Only money from a card or bank account is refunded there, and only if it hasn't been spent since.
  const toCard = isRefunded ? refundPreview(context, booking, () => refund(context, event, booking)) : 0;
  const toBalance = Math.max(0, addMoney(Math.min(arrived, costFor(context, booking)), -toCard));
  return { toCard, toBalance };
}

/** "You get back 1 credit from Gold." to add to the notifications about events that end. Call it before they do. */
export function givenBackNotes(
  context: Context,
  all: readonly Stored<Event>[],
  isRefunded = true,
): (clientId: string) => string {
  const ending = all.flatMap((event) =>
    event.bookings
      .filter(({ is_reconciled }) => !is_reconciled)
      .map((booking) => ({
        client: booking.client_id,
        back: givenBack(context, event, booking, isRefunded),
      })),
  );
  const byClient = Map.groupBy(ending, ({ client }) => client);
  const notes = new Map(
    [...byClient].map(([client, own]) => {
      const text = givenBackText(
        context,
        own.map(({ back }) => back),
      );
      return [client, text && `You get back ${text}.`];
    }),
  );
  return (client) => notes.get(client) ?? '';
}

/** "2 credits from Gold and $15.00 as credit", or "" if nothing is given back. */
export function givenBackText(context: Context, all: readonly GivenBack[]): string {
  const credits = Map.groupBy(
    all.flatMap(({ credit }) => credit ?? []),
    (name) => name,
  );
  const priced = (amount: number) => (hidesPrices(context) ? 'the payment' : context.price(amount));
  const toCard = addMoney(...all.map((one) => one.toCard ?? 0));
  const toBalance = addMoney(...all.map((one) => one.toBalance ?? 0));
  return [
    ...[...credits].map(([name, { length }]) => `${counted(length, 'credit')} from ${name}`),
    toCard && priced(toCard),
    toBalance && `${priced(toBalance)} as credit`,
  ]
    .filter(Boolean)
    .join(' and ');
}
