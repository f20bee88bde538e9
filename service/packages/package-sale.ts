import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Package } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { invoices, isBilling } from '../finances/invoice-record.ts';
import { addCharge, amountOwed, isGivenUp, payments, removeCharge } from '../finances/ledger.ts';
import { hasReplaced } from '../finances/stored-payment-methods.ts';
import {
  collect,
  notifyOfFailedRenewal,
  notifyOfMissedPayment,
  requirePayment,
} from '../finances/collect.ts';
import { hasCredits, isExpired } from './credits.ts';
import { collectDue } from './falling-due.ts';
import { isPaidForGood } from './period-payments.ts';
import { instalmentsOf } from './periods.ts';
import type { Instalment } from './periods.ts';
import { chargeFor, clientPackages, isInParts, isRunning, paymentFor } from './records.ts';
import type { ClientPackage } from './records.ts';
import {
  currentTerms,
  expiryOfRenewal,
  isCorrected,
  passOnRenewal,
  takeBackRenewal,
  termsWithDuration,
} from './renewal.ts';
import { notifyOfEnd, notifyOfExpiry } from './running-out.ts';

/** Collects the price from the client's stored payment method in several payments, the first one now. */
export interface Collecting {
  readonly count: number;
  /** A period code of the app's repeat types. */
  readonly period: string;
}

export const AT_ONCE: Collecting = { count: 1, period: RepeatTypes.WEEKLY_NUM_TYPE };

/** Sells a package and charges for it. Missing values come from the catalogue. */
export function sellPackage(
  context: Context,
  pack: Stored<Package>,
  values: Partial<ClientPackage> & Pick<ClientPackage, 'client_id'>,
  collecting?: Collecting,
): Stored<ClientPackage> {
  const holding: ClientPackage = {
    package_id: pack.id,
    name: pack.name,
    package_name: pack.name,
    package_description: pack.package_description,
    type: 'active',
    payment_category_id: pack.payment_category_id,
    price: pack.total_cost,
    owing: pack.total_cost,
    discount_id: null,
    subscription_discount: 0,
    charge_id: null,
    count_sessions: pack.count_sessions,
    count_classes: pack.count_classes,
    expiry_date: null,
    renew: 0,
    renewal_payments: 0,
    renewal_period: RepeatTypes.WEEKLY_NUM_TYPE,
    instalments: [],
    uses: [],
    created: timeOf(context.now),
    deleted: 0,
    ...values,
  };
  const added = clientPackages(context).add({ ...holding, comes_again: termsWithDuration(context, holding) });
  const sold = chargePackage(context, added);
  if (!collecting || !sold.owing) return sold;
  const { count, period } = collecting;
  const [first, ...instalments] = instalmentsOf(sold.owing, count, period, dayOf(context.now));
  const { date, amount = 0 } = first ?? {};
  // A client whose bank declines the whole price may buy the package again, and must not pay for both.
  const instalment_date = instalments.length ? date : undefined;
  requirePayment(context, { ...paymentFor(sold), amount, instalment_date });
  return clientPackages(context).change(sold.id, { instalments });
}

export function chargePackage(context: Context, holding: Stored<ClientPackage>): Stored<ClientPackage> {
  const { id: item_id, owing: amount, created: date } = holding;
  const charge_id = addCharge(context, { ...chargeFor(holding), date, amount, item_id });
  return clientPackages(context).change(item_id, { charge_id });
}

/** Collects the instalments that are due, and keeps those that are still to be collected. */
function collectInstalments(context: Context, holding: Stored<ClientPackage>): void {
  const instalments = holding.instalments
    .map((instalment) => collectInstalment(context, holding, instalment))
    .filter((left) => left !== null);
  clientPackages(context).change(holding.id, { instalments });
}

/**
 * Collects an instalment if it is due. Returns what is left of it, which is tried again tomorrow, or null. If a card declines it,
 * the client and the business are only notified once.
 */
function collectInstalment(
  context: Context,
  holding: Stored<ClientPackage>,
  instalment: Instalment,
): Instalment | null {
  const today = dayOf(context.now);
  if (instalment.date > today) return instalment;
  const due = { date: today, amount: instalment.amount };
  const wanted = { ...paymentFor(holding), instalment_date: instalment.date };
  // An instalment that needs another payment method isn't collected, but may have been paid by hand.
  const by = needsNewMethod(context, holding, instalment) ? () => null : collect;
  const { amount, payment } = collectDue(context, due, wanted, by);
  if (amount === 0) return isPaidForGood(instalment, today) ? null : { settled_since: today, ...instalment };
  if (payment) {
    const left = addMoney(instalment.amount, -payment.amount);
    return left ? { date: instalment.date, amount: left } : null;
  }
  const owed = omit(instalment, 'settled_since');
  const isSuspended = amount === null;
  if (isSuspended) return owed;
  if (!instalment.has_failed) notifyOfDecline(context, holding, amount);
  return { ...owed, has_failed: 1 };
}

/** Whether an instalment was declined by the client's bank, and no other card or account has been stored since. */
export const needsNewMethod = (
  context: Context,
  { client_id }: ClientPackage,
  { declined_by }: Instalment,
): boolean => declined_by !== undefined && !hasReplaced(context, client_id, declined_by);

/** Call this when a payment for a package is declined for the first time. */
export function notifyOfDecline(context: Context, holding: Stored<ClientPackage>, amount: number): void {
  const isRenewal = clientPackages(context).where(({ renewed_as }) => renewed_as === holding.id).length > 0;
  const notify = isRenewal ? notifyOfFailedRenewal : notifyOfMissedPayment;
  notify(context, { ...paymentFor(holding), amount });
}

/**
 * Turns payments that banks have declined back into instalments, once the provider no longer retries them. Memberships don't need
 * this: a period stays with its payment after that was declined, but an instalment is removed as soon as it is collected.
 */
export function reopenInstalments(context: Context): void {
  for (const payment of payments(context).where(isGivenUp)) {
    const { id, item_id, instalment_date: date, amount, method_id, settled_since } = payment;
    if (!date) continue;
    payments(context).change(id, { instalment_date: undefined });
    const holding = clientPackages(context).find(item_id);
    // If nothing has been owed for it, it counts as paid.
    if (!holding || settled_since) continue;
    const instalment: Instalment = { date, amount, has_failed: 1, declined_by: method_id ?? undefined };
    clientPackages(context).change(holding.id, { instalments: [instalment, ...holding.instalments] });
  }
}

/** Ends a package that has expired or been used up, and renews it if it has a renewal. */
export function finishPackage(context: Context, holding: Stored<ClientPackage>): void {
  clientPackages(context).change(holding.id, { type: 'finished', renew: 0 });
  notifyOfEnd(context, holding);
  if (holding.renew) renewPackage(context, holding);
}

/** Sells the package again at full price, unless the client has another one of its kind with credits. */
function renewPackage(context: Context, holding: Stored<ClientPackage>): void {
  if (passOnRenewal(context, holding)) return;
  const sold = termsWithDuration(context, holding);
  const next: ClientPackage = {
    ...omit(holding, 'id'),
    ...omit(sold, 'days', 'term'),
    comes_again: sold,
    type: 'active',
    owing: sold.price,
    discount_id: null,
    subscription_discount: 0,
    expiry_date: expiryOfRenewal(sold, dayOf(context.now)),
    instalments: [],
    was_collected: 0,
    uses: [],
    created: timeOf(context.now),
    renewed_as: null,
  };
  // A month can have more days than the one before.
  const added = clientPackages(context).add({ ...next, comes_again: currentTerms(next) });
  const renewed = chargePackage(context, added);
  clientPackages(context).change(holding.id, { renewed_as: renewed.id });
  const { renewal_payments: count, renewal_period: period } = holding;
  if (!count || !renewed.owing) return;
  const planned = instalmentsOf(renewed.owing, count, period, dayOf(context.now));
  const collected = clientPackages(context).change(renewed.id, { instalments: planned });
  collectInstalments(context, collected);
}

/**
 * Whether a renewal can be undone if the old package gets a credit back: not if it was used, paid by card,
 * corrected or invoiced.
 */
const canBeUndone = (context: Context, holding: ClientPackage, next: Stored<ClientPackage>) =>
  isRunning(next) &&
  next.uses.length === 0 &&
  !holding.renewal_payments &&
  !isCorrected(next) &&
  amountOwed(context, next.charge_id, next.owing) === next.owing &&
  !invoices(context).where(isBilling(new Set([next.id]))).length;

/** The renewal that stays even if the old package gets a credit back. */
export function renewalLeft(
  context: Context,
  holding: Stored<ClientPackage>,
): Stored<ClientPackage> | undefined {
  const next = clientPackages(context).find(holding.renewed_as);
  return next && !next.deleted && !canBeUndone(context, holding, next) ? next : undefined;
}

/** Reactivates a used-up package that got a credit back. */
export function resumePackage(context: Context, holding: Stored<ClientPackage>): void {
  const next = clientPackages(context).find(holding.renewed_as);
  let renews: boolean;
  if (next && canBeUndone(context, holding, next)) {
    removeCharge(context, next.charge_id);
    clientPackages(context).remove(next.id);
    renews = true;
  } else renews = takeBackRenewal(context, holding);
  const renew = renews ? 1 : 0;
  clientPackages(context).change(holding.id, { type: 'active', renew, renewed_as: null, passed_on: null });
}

/** Reducing the credits can leave none. The package only renews the next day, in case that was a mistake. */
const isUsedUp = (holding: ClientPackage) =>
  holding.renew === 1 && holding.uses.length > 0 && !hasCredits(holding);

/** Whether a package ends on this day, if it hasn't before. */
export const endsBy = (holding: ClientPackage, day: string) => isExpired(holding, day) || isUsedUp(holding);

/** Runs daily: ends or renews expired packages, and collects instalments. */
export function updatePackages(context: Context): void {
  const today = dayOf(context.now);
  for (const holding of clientPackages(context).where(isRunning))
    if (endsBy(holding, today)) finishPackage(context, holding);
    else notifyOfExpiry(context, holding);
  for (const holding of clientPackages(context).where(isInParts)) collectInstalments(context, holding);
}
