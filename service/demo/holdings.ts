/*
 * Sells packages and memberships to the active clients, pays for them, and uses their credits for
 * past events. Sales run in a context moved into the past by before, so each gets the date of its
 * own day. The order in addHoldings matters: payByHand picks holdings by their place in the stored
 * lists, so all sales must be done by then, and useCredits needs the holdings to find a payer for
 * each booking.
 */
import { addDays, subDays } from 'date-fns';
import { percentOff } from '../../src/app/core/records/money.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { promoCodes } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { events, isFinished } from '../events/event-record.ts';
import { payments, removeCharge } from '../finances/ledger.ts';
import { updateMemberships, saveMembership, savePeriod } from '../packages/membership-periods.ts';
import { sellMembership } from '../packages/membership-sale.ts';
import { updatePackages, sellPackage } from '../packages/package-sale.ts';
import { finishIfUsedUp, leftFor, paidWith, saveUses, useOf } from '../packages/pay-with-credits.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import { payAtDesk } from './payments.ts';
import { activeClients } from './people.ts';

/** The context of the business some days ago, so that sales, pauses and cancellations get the right dates. */
const before = (context: Context, days: number): Context => context.at(subDays(context.now, days));

/** Sells packages and memberships to clients, so that there is one in every possible state. */
export function addHoldings(context: Context): void {
  addPackages(context);
  addMemberships(context);
  updatePackages(context);
  updateMemberships(context);
  payByHand(context);
  useCredits(context);
}

/** The price with the promo code for this kind of item. */
function discounted(context: Context, type: string, price: number) {
  // Takes the first code for this type. Without one, the discount is 0 and discount_id is null.
  const [code] = promoCodes(context).where(({ subscription_type }) => subscription_type === type);
  const subscription_discount = code?.discount ?? 0;
  return {
    owing: percentOff(price, subscription_discount),
    discount_id: code?.id ?? null,
    subscription_discount,
  };
}

function addPackages(context: Context): void {
  const clients = activeClients(context);
  // The packages are taken by their place in the catalogue, so reordering it changes what each row
  // sells. Rows whose package or client doesn't exist are skipped below.
  const [tenSessions, fiveSessions, classPass, intro, summer] = packages(context).all();
  // Counts from now, not from the sale: the intro sold 120 days ago with -90 expired 30 days after
  // it was bought.
  const expiring = (days: number) => ({ expiry_date: dayOf(addDays(context.now, days)) });
  const rows: [typeof intro, client: number, daysAgo: number, Partial<ClientPackage>?][] = [
    [tenSessions, 0, 36, { renew: 1, renewal_payments: 1 }],
    [intro, 0, 120, expiring(-90)],
    [classPass, 1, 30, expiring(150)],
    [tenSessions, 2, 50, expiring(6)],
    [fiveSessions, 6, 40, { renew: 1, renewal_payments: 4 }],
    [fiveSessions, 7, 20, discounted(context, 'package', 325)],
    [tenSessions, 8, 33, { name: 'Ten with Marcus' }],
    [classPass, 9, 52, expiring(130)],
    [classPass, 10, 12, discounted(context, 'package', 290)],
    [intro, 11, 26, expiring(4)],
    [intro, 12, 9, expiring(21)],
    [summer, 13, 15, expiring(75)],
    [summer, 0, 20, { ...expiring(70), ...discounted(context, 'package', 199.95) }],
    [fiveSessions, 14, 64, expiring(-3)],
    [classPass, 15, 80],
  ];
  for (const [pack, index, daysAgo, values] of rows) {
    const client_id = clients[index]?.id;
    if (pack && client_id) sellPackage(before(context, daysAgo), pack, { client_id, ...values });
  }
  const cancelled = clientPackages(context).all().at(-1);
  if (cancelled) clientPackages(context).change(cancelled.id, { type: 'cancelled' });
}

function addMemberships(context: Context): void {
  const clients = activeClients(context);
  const [gold, silver, offPeak, year] = memberships(context).all();
  // A function, so that every linked row draws an id of its own.
  const linked = () => ({ clientpay_recurring_payment_id: context.service.store.nextId() });
  // Both offsets count from now: (-9, null) has been paused for nine days with no end, and (4, 18)
  // is a pause still to come.
  const paused = (from: number, to: number | null) => ({
    pause_date_from: dayOf(addDays(context.now, from)),
    pause_date_to: to === null ? null : dayOf(addDays(context.now, to)),
  });
  const rows: [typeof gold, client: number, daysAgo: number, Partial<ClientMembership>?][] = [
    [gold, 0, 58, linked()],
    [silver, 1, 25 * 7 + 2, linked()],
    [gold, 2, 38, paused(-9, null)],
    [gold, 6, 72, linked()],
    [gold, 7, 17],
    [offPeak, 8, 31, paused(4, 18)],
    [offPeak, 9, 45, paused(-3, 11)],
    [offPeak, 10, -6],
    [silver, 11, 60],
    [silver, 12, 27 * 7],
    [silver, 0, 29 * 7, linked()],
    [year, 13, 100, { upfront_paid: 1 }],
    [year, 14, 75, linked()],
    [gold, 16, 24, discounted(context, 'membership', 39)],
  ];
  for (const [membership, index, daysAgo, values] of rows) {
    const client_id = clients[index]?.id;
    const start_date = dayOf(subDays(context.now, daysAgo));
    // The sale is at least two days old even when the start lies ahead: a row with -6 is sold two
    // days ago and starts in six days.
    if (membership && client_id)
      sellMembership(before(context, Math.max(2, daysAgo)), membership, { client_id, start_date, ...values });
  }
  const left = clients[17]?.id;
  if (offPeak && left) {
    const start_date = dayOf(subDays(context.now, 50));
    const holding = sellMembership(before(context, 50), offPeak, { client_id: left, start_date });
    saveMembership(before(context, 12), holding, {});
    // Reads the membership again by id, so that the cancellation builds on what the save before it
    // stored and not on the object the sale returned.
    saveMembership(before(context, 12), clientMemberships(context).get(holding.id), { type: 'cancelled' });
  }
}

/** Pays for past events with credits where clients have some, and removes the charges. */
function useCredits(context: Context): void {
  for (const event of events(context).where(isFinished)) {
    const bookings = event.bookings.map((booking) => {
      // Read again for every booking, because saveUses changes the holdings and a credit spent on
      // one booking must count for the next. Memberships are listed first, so they are used before
      // packages.
      const holdings = [...clientMemberships(context).all(), ...clientPackages(context).all()];
      const payer = holdings.find(
        (item) =>
          item.client_id === booking.client_id &&
          item.created <= event.date &&
          leftFor(context, item, event) !== 0,
      );
      if (!payer) return booking;
      // These steps belong together: the use is recorded on the holding, the charge is removed,
      // and the booking drops its charge_id so that it doesn't point to a charge that is gone.
      saveUses(context, payer, [...payer.uses, useOf(context, event)]);
      removeCharge(context, booking.charge_id);
      return { ...booking, ...paidWith(payer), charged: 0, charge_id: null };
    });
    events(context).change(event.id, { bookings });
  }
  // Runs after the loop, when all uses have been recorded.
  for (const { id } of clientPackages(context).where(isRunning)) finishIfUsedUp(context, id);
}

/** Adds payments at the desk for everything that isn't paid automatically. Two clients still owe their last period. */
function payByHand(context: Context): void {
  // Leaves the packages at positions 5 and 12 of the list unpaid, as both give 5 as the remainder
  // of 7.
  for (const [index, { charge_id }] of clientPackages(context).all().entries())
    if (index % 7 !== 5) payAtDesk(context, charge_id);
  for (const [index, holding] of clientMemberships(context).all().entries()) {
    payAtDesk(context, holding.charge_id);
    if (holding.clientpay_recurring_payment_id || holding.upfront_paid) continue;
    // Only periods with a charge can be paid. For a position with remainder 4, the last of them is
    // left out: with three charged periods, the first two are paid.
    const begun = holding.periods.filter(({ charge_id }) => charge_id);
    for (const { charge_id } of index % 6 === 4 ? begun.slice(0, -1) : begun) payAtDesk(context, charge_id);
  }
  const [failing, other] = clientMemberships(context).where(
    (holding) => holding.clientpay_recurring_payment_id !== null && holding.type === 'active',
  );
  for (const holding of [failing, other]) {
    // Takes the second to last period that has a payment. With fewer than two such periods there
    // is none, and the membership is left as it is.
    const period = holding?.periods.filter(({ payment_id }) => payment_id).at(-2);
    if (!holding || !period) continue;
    // The payment is removed and the period's payment_id cleared together, so the failed period
    // keeps no link to it.
    payments(context).remove(period.payment_id);
    savePeriod(context, holding, { ...period, payment_id: null, has_failed: 1 });
  }
  // The second period that hasn't begun yet. The membership is fetched again for the save, because
  // the loop above has just changed one of its periods.
  const skipped = failing?.periods.filter(({ has_begun }) => !has_begun)[1];
  if (failing && skipped)
    savePeriod(context, clientMemberships(context).get(failing.id), {
      ...skipped,
      deleted: 1,
      skip_charge: 1,
    });
}
