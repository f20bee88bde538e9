/*
 * Turns packages held by clients into rows for the app, with texts that explain how a renewal is
 * paid and what goes on after a restore. The writer prepares prices, retry days and discounted
 * sales once and reuses them for each row. The restore note builds on the renewal text, and the
 * amount that a client can agree to pay is worked out separately from the instalments.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { accountOf } from '../finances/account-of.ts';
import { retryDays } from '../finances/collect.ts';
import { currentPrices } from '../finances/ledger.ts';
import { upcomingBookings, packageCredits } from './credits.ts';
import { amountsToCollect } from './falling-due.ts';
import { clientPackages, isInParts, isRunning } from './records.ts';
import type { ClientPackage } from './records.ts';
import { partsText, paymentChanges, renewsIfRestored, soldTerms } from './renewal.ts';

/** Converts clients' packages for the app. Create it once for a whole list. */
export function packageWriter(context: Context) {
  const [now, priceFor, retryDayOf] = [timeOf(context.now), currentPrices(context), retryDays(context)];
  // Discounted sales to all clients are gathered up front, and each row then counts those with its
  // own client and discount.
  const sales = clientPackages(context).where(({ discount_id }) => discount_id !== null);
  // The order matters: the package name and the amount owed are set after the spread, so that they
  // replace the stored values.
  return (holding: Stored<ClientPackage>) => ({
    ...omit(holding, 'uses', 'instalments', 'charge_id', 'renewed_as', 'comes_again', 'passed_on'),
    // Clients and trainers see the name for this client.
    package_name: holding.name,
    original_name: holding.package_name,
    client_name: fullName(context.clients.get(holding.client_id)),
    date_added: holding.created,
    owing: priceFor(holding.charge_id, holding.owing),
    package_count_sessions: holding.count_sessions,
    package_count_classes: holding.count_classes,
    booked: upcomingBookings(holding, now),
    count_sessions_leave: packageCredits(holding, false),
    count_classes_leave: packageCredits(holding, true),
    text_for_collect_pay_for_auto_renew: renewalText(context, holding),
    renew_make_payment: renewalText(context, holding),
    restore_note: restoreNote(context, holding),
    payment_changes: paymentChanges(holding),
    retry_on: retryDayOf(holding),
    rest_to_collect: restToCollect(context, holding),
    count_using_discount: sales.filter(
      ({ client_id, discount_id }) => client_id === holding.client_id && discount_id === holding.discount_id,
    ).length,
  });
}

/** The amount that a client can agree to have collected from their new payment method. */
export function restToCollect(context: Context, holding: Stored<ClientPackage>): number {
  const { id: item_id, client_id, instalments } = holding;
  // Asks whether the package would be in parts if it hadn't been marked as collected, so this
  // holds just when that mark is what stops the instalments.
  const isStopped = holding.was_collected && isInParts({ ...holding, was_collected: 0 });
  if (
    !isStopped ||
    accountOf(context, client_id) !== context.clientId ||
    !storedPaymentType(context, client_id)
  )
    return 0;
  // An instalment doesn't carry the id of its package, so it is added before the amounts are
  // worked out.
  const dues = instalments.map((due) => ({ ...due, item_id }));
  // An amount of null counts as 0 in the sum.
  return addMoney(...amountsToCollect(context, client_id, dues).map((amount) => amount ?? 0));
}

/** Warns about payments and renewals that will go on if the package is restored. */
function restoreNote(context: Context, holding: ClientPackage): string {
  const left = addMoney(...holding.instalments.map(({ amount }) => amount));
  // Nothing is said while instalments are still being collected, as restoring wouldn't change
  // that.
  const payments =
    left && !holding.was_collected && !isInParts(holding)
      ? markup`Up to <b>${context.price(left)}</b>, which is still owed for it, will then be taken from the client's stored payment method.`
      : '';
  // A cancelled package is stored with its renewal off, for which the renewal text would be empty.
  // The value it would get back is passed in instead.
  const renew = renewsIfRestored(holding);
  const renewal =
    renew && !isRunning(holding)
      ? `It will renew again when it runs out. ${renewalText(context, { ...holding, renew })}`
      : '';
  return [payments, renewal].filter(Boolean).join(' ');
}

/** Explains how renewals are paid. */
function renewalText(context: Context, holding: ClientPackage): string {
  const { client_id, renew, renewal_payments: count, renewal_period } = holding;
  const { name, price } = soldTerms(holding);
  // The terms can differ, e.g. if a free package took over the renewal of another one.
  const isSame = name === holding.name && price === holding.owing;
  // Nothing needs explaining if the package renews on its own terms and is paid by hand.
  if (!renew || (isSame && !count)) return '';
  // A free package that took over a renewal for $150.00 has other terms, so it reads "Renews as
  // Ten for $150.00, paid by hand."
  const renewals = isSame
    ? 'Renewals are'
    : markup`Renews as <b>${name}</b> for <b>${context.price(price)}</b>,`;
  if (!count) return `${renewals} paid by hand.`;
  // Payments may be planned although the client has no stored payment method now. The text follows
  // what is stored, not the plan.
  if (storedPaymentType(context, client_id) === null)
    return `${renewals} paid by hand, as there is no stored payment method.`;
  const stored = context.isClient ? 'your stored payment method' : "the client's stored payment method";
  return count === 1
    ? `${renewals} paid from ${stored}.`
    : `${renewals} paid in ${partsText(count, renewal_period)} from ${stored}.`;
}
