import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { chargeFor } from '../booking-payments/billed-bookings.ts';
import { creditTest, expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import { paidAs } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { listNames } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { events, idsIn, isBooked, openPriceOf, titleOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { hidesPrices, maySee, namesFor } from '../events/event-rights.ts';
import { accountOf, accounts } from '../finances/account-of.ts';
import { owedToday } from '../packages/falling-due.ts';
import { nameOfPayingHolding } from '../packages/pay-with-credits.ts';
import type { EventChange } from './event-change.ts';
import { moveTo } from './move-event.ts';

/** A client who has to pay for reinstated events, or because of a change to one. */
interface DueClient {
  readonly client_id: string;
  readonly name: string;
  readonly price: number;
  /** Set if it is for all family members, as they share their money. */
  readonly isShared?: true;
  /** What it is for, unless that is the reinstated events. */
  readonly about?: readonly Event[];
}

/** What the clients of these events owe today, by account. */
export function debtsOf(context: Context, all: readonly Stored<Event>[]): ReadonlyMap<string, number> {
  const ids = new Set(all.flatMap(idsIn).map((id) => accountOf(context, id)));
  return new Map([...ids].map((id) => [id, Math.max(0, owedToday(context, id))]));
}

/**
 * The clients who have to pay once these events have been reinstated. `all` has the events as they were while cancelled, and
 * `debts` what was owed then.
 */
export const dueAgain = (
  context: Context,
  all: readonly Stored<Event>[],
  debts: ReadonlyMap<string, number>,
): readonly DueClient[] => [...noLongerPaid(context, all), ...spentSince(context, all, debts)];

/** The clients who had paid, but whose credits are used up, or who have got their money back. */
function noLongerPaid(context: Context, all: readonly Stored<Event>[]): readonly DueClient[] {
  const usesCredit = creditTest(context);
  return all.flatMap((event) => {
    const lost = event.bookings.filter(
      (booking) =>
        !booking.is_reconciled &&
        (booking.booked_paid || nameOfPayingHolding(context, booking)) &&
        !paidAs(context, booking) &&
        !usesCredit(booking),
    );
    const nameOf = namesFor(context, event);
    return lost.flatMap((booking) => {
      const { client_id } = booking;
      const client = context.clients.find(client_id);
      const price = chargeFor(context, event, booking);
      return client && price ? [{ client_id, name: nameOf(client), price }] : [];
    });
  });
}

/** The client's family with the amount that it now has to pay, or nobody if that is 0 or less. */
function dueFamily(context: Context, event: Event, client_id: string, price: number): readonly DueClient[] {
  const client = context.clients.find(client_id);
  return client && price > 0
    ? [{ client_id, name: namesFor(context, event)(client), price, isShared: true }]
    : [];
}

/** The clients who spent the money on something else while the events were cancelled. */
function spentSince(
  context: Context,
  all: readonly Stored<Event>[],
  debts: ReadonlyMap<string, number>,
): readonly DueClient[] {
  const [first] = all;
  if (!first) return [];
  return [...debtsOf(context, all)].flatMap(([client_id, debt]) => {
    // If an older version cancelled the event, assume that the client owed as much as now.
    const owedBefore = all.map(
      ({ suspended_debts = { [client_id]: debt } }) => suspended_debts[client_id] ?? 0,
    );
    const owedWhileCancelled = debts.get(client_id) ?? 0;
    // Clients who owed nothing while the events were cancelled have since paid what they owed before.
    const otherDebt = owedWhileCancelled ? Math.max(owedWhileCancelled, ...owedBefore) : 0;
    return dueFamily(context, first, client_id, addMoney(debt, -otherDebt));
  });
}

/** Whether a change moves an event to another day. */
export const hasNewDay = ({ before: [old], after: [event] }: EventChange) =>
  old !== undefined && event !== undefined && old.date.slice(0, 10) !== event.date.slice(0, 10);

/**
 * The clients who have to pay more because an event has moved to another day, or more for other bookings because they were added
 * to one, as a membership can be for one class a week, for example.
 */
export function dueAfter(context: Context, { before, after }: EventChange): readonly DueClient[] {
  const [[old], [event]] = [before, after];
  // A series has other events than before, so it can't be told what has become due.
  if (!event || before.length > 1 || after.length > 1) return [];
  const hasMoved = hasNewDay({ before, after });
  const isNew = ({ client_id }: Booking) => !old || !isBooked(old, client_id);
  const affected = event.bookings.filter((booking) => hasMoved || isNew(booking));
  if (!affected.length) return [];
  const accountFor = accounts(context);
  const ids = new Set(affected.map(accountFor));
  const near = eventsNear(context, ids, [old?.date ?? event.date, event.date]);
  const undo = () => {
    // Moves the event back, so that a credit it uses pays for the earlier day again.
    if (old) moveTo(context, events(context).get(event.id), old.date);
    events(context).change(event.id, { bookings: old?.bookings ?? [] });
  };
  // Clients buy another package when one runs out, and have agreed to the price of what they booked without a credit.
  const changed = changedSpots(context, ids, near, undo).filter(({ event: { id }, booking, earlier = {} }) =>
    hasMoved ? id !== event.id || !isNew(booking) : 'membership_id' in earlier && !booking.is_booked,
  );
  return [...Map.groupBy(changed, ({ booking }) => accountFor(booking))].flatMap(([id, spots]) => {
    const prices = spots.map((spot) => openPriceOf(spot.event, spot.booking) * (spot.earlier ? 1 : -1));
    const about = spots.map((spot) => spot.event);
    return dueFamily(context, event, id, addMoney(...prices)).map((due) => ({ ...due, about }));
  });
}

/** The events of these accounts around some days. */
function eventsNear(context: Context, ids: ReadonlySet<string>, days: readonly [string, string]) {
  const accountFor = accounts(context);
  const [first = '', last = ''] = days.toSorted();
  // Most credits are for a week or month. Looking further would only take longer.
  const [from, until] = [addDays(first, -32), addDays(last, 32)];
  return events(context).where(
    ({ date, bookings }) => from < date && date < until && bookings.some((one) => ids.has(accountFor(one))),
  );
}

/** The bookings that credits paid for `earlier`, before a change, and now don't, or the other way round. */
function changedSpots(
  context: Context,
  ids: ReadonlySet<string>,
  all: readonly Stored<Event>[],
  undo: () => unknown,
) {
  const findHoldings = () => {
    const current = all.map(({ id }) => events(context).get(id));
    return new Map([...ids].flatMap((id) => [...expectedFamilyHoldings(context, id, current)]));
  };
  const holdings = findHoldings();
  const earlier = context.service.store.preview(() => {
    undo();
    return findHoldings();
  });
  return all.flatMap((event) =>
    event.bookings
      .filter(({ id }) => holdings.has(id) !== earlier.has(id))
      .map((booking) => ({ event, booking, earlier: earlier.get(booking.id) })),
  );
}

/** " for Yoga, Thu 5 Mar 2026, 10:00 AM". Only names a single event that the user and the reader can see. */
function forEvent(
  context: Context,
  due: readonly DueClient[],
  isKnown: (event: Event) => boolean = () => true,
): string {
  const [event, ...others] = new Set(due.flatMap(({ about = [] }) => about));
  if (!event) return '';
  if (others.length) return ' for different bookings';
  return maySee(context, event) && isKnown(event)
    ? ` for ${titleOf(context, event)}, ${whenOf(event)}`
    : ' for another booking';
}

/** Tells the trainer who has to pay, and how much if it is the same for all. */
export function dueText(context: Context, due: readonly DueClient[]): string {
  const byClient = [...Map.groupBy(due, ({ client_id }) => client_id).values()];
  const sums = new Set(byClient.map((own) => addMoney(...own.map(({ price }) => price))));
  const [sum = 0] = sums;
  const names = [...new Set(due.map(({ name }) => name))];
  const each = names.length > 1 ? ' each' : '';
  const price = hidesPrices(context) || sums.size > 1 ? 'Payment' : `${context.price(sum)}${each}`;
  return markup`${price} is now due from ${listNames(names)}${forEvent(context, due)}.`;
}

/** Returns a function that says what a client, or their family together, has to pay, or "". */
export const dueNotes = (context: Context, due: readonly DueClient[]) => (clientId: string) => {
  const account = accountOf(context, clientId);
  const own = due.filter(({ client_id, isShared }) => client_id === (isShared ? account : clientId));
  const from = own.some(({ client_id }) => client_id !== clientId) ? ' from your family' : '';
  // Only the master account sees the bookings of the whole family.
  const isKnown = (event: Event) => clientId === account || isBooked(event, clientId);
  const price = hidesPrices(context)
    ? 'The payment'
    : context.price(addMoney(...own.map((one) => one.price)));
  return own.length ? `${price} is now due${from}${forEvent(context, own, isKnown)}.` : '';
};
