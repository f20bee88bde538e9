import { isDeepStrictEqual } from 'node:util';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { addDays, daysBetween } from '../../src/app/core/records/plain-days.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import { packages } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { omit, pick } from '../core/values.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { accountOf, onAccountOf } from '../finances/account-of.ts';
import { hasCredits, isExpired, packageCredits } from './credits.ts';
import { clientPackages, isInParts, isRunning } from './records.ts';
import type { ClientPackage, RenewalSettings, SoldTerms } from './records.ts';

/** The terms that a package has now, corrected or not. */
export function currentTerms(holding: ClientPackage): SoldTerms {
  const { expiry_date, created, comes_again } = holding;
  const days = expiry_date === null ? null : daysBetween(created, expiry_date);
  const term = comes_again?.term ?? null;
  return { ...pick(holding, 'name', 'price', 'count_sessions', 'count_classes'), days, term };
}

/** Returns the terms of a package's renewal. If it was sold as unlimited, a limit that was set later counts. */
export function soldTerms(holding: ClientPackage): SoldTerms {
  const { count_sessions, count_classes } = holding;
  const sold = { ...currentTerms(holding), ...holding.comes_again };
  return {
    ...sold,
    count_sessions: sold.count_sessions === -1 ? count_sessions : sold.count_sessions,
    count_classes: sold.count_classes === -1 ? count_classes : sold.count_classes,
  };
}

/** Whether the terms were corrected after the sale. */
export const isCorrected = (holding: ClientPackage) =>
  !isDeepStrictEqual(currentTerms(holding), soldTerms(holding));

/**
 * Returns the terms of a renewal with the duration in the catalogue, for a package that is being sold, or was sold before its
 * duration was stored.
 */
export function termsWithDuration(context: Context, holding: ClientPackage): SoldTerms {
  const terms = soldTerms(holding);
  const pack = packages(context).find(holding.package_id);
  if (holding.comes_again?.term !== undefined || !pack?.package_term_count || terms.days === null)
    return terms;
  const { package_term_count: count, package_term_period: period } = pack;
  const day = holding.created.slice(0, 10);
  const isForTerm = daysLater(day, period, count) === addDays(day, terms.days);
  return { ...terms, term: isForTerm ? { count, period } : null };
}

/** The expiry date of a package that is renewed on this day. */
export function expiryOfRenewal({ days, term }: SoldTerms, day: string): string | null {
  if (days === null) return null;
  return term ? daysLater(day, term.period, term.count) : addDays(day, days);
}

export const renewsIfRestored = ({ renew, was_renewing }: ClientPackage): 0 | 1 =>
  renew || was_renewing ? 1 : 0;

/** Checks `renew` too, as a used-up package keeps its `renewal_payments`. */
export const isRenewedByCard = ({ renew, renewal_payments }: ClientPackage) =>
  Boolean(renew && renewal_payments);

/** Renewals that are collected again have as many payments as before. */
export function renewalPayments(
  { renewal_payments, earlier_renewal_payments }: ClientPackage,
  isCollected: boolean,
): Pick<ClientPackage, 'renewal_payments' | 'earlier_renewal_payments'> {
  const count = renewal_payments || earlier_renewal_payments;
  return isCollected
    ? { renewal_payments: count || 1 }
    : { renewal_payments: 0, earlier_renewal_payments: count };
}

export type PackageChange = 'edit' | 'cancel' | 'delete' | 'restore';

/** The changes that affect automatic payments, and so require the right to take payments. */
export function paymentChanges(holding: ClientPackage): readonly PackageChange[] {
  const [isRenewed, isCollected] = [isRenewedByCard(holding), isInParts(holding)];
  const willBeRenewed = isRenewedByCard({ ...holding, renew: renewsIfRestored(holding) });
  const changes: readonly (readonly [PackageChange, boolean])[] = [
    ['edit', isRenewed],
    ['cancel', isRenewed || isCollected],
    ['delete', (isRunning(holding) && isRenewed) || isCollected],
    ['restore', willBeRenewed || holding.instalments.length > 0],
  ];
  return changes.filter(([, isAffected]) => isAffected).map(([change]) => change);
}

/**
 * Another package of the same kind that has credits on this day. They are used before anything is renewed. But if both expire
 * and renew in a family, they can be for two children, and neither replaces the other.
 */
export function findSpare(
  context: Context,
  holding: Stored<ClientPackage>,
  day = dayOf(context.now),
): Stored<ClientPackage> | undefined {
  const isShared = onAccountOf(context, holding.client_id);
  const account = accountOf(context, holding.client_id);
  const isFamily = context.clients.where((one) => one.parent_family_account_id === account).length > 0;
  const isForSibling = (other: ClientPackage) =>
    isFamily && [holding, other].every(({ renew, expiry_date }) => renew && expiry_date);
  const [spare] = clientPackages(context).where(
    (other) =>
      other.id !== holding.id &&
      other.package_id === holding.package_id &&
      isRunning(other) &&
      isShared(other) &&
      !isForSibling(other) &&
      !isExpired(other, day) &&
      hasCredits(other),
  );
  return spare;
}

/** Passes an ended package's renewal on to another one of its kind with credits. False if there is none. */
export function passOnRenewal(context: Context, holding: Stored<ClientPackage>): boolean {
  const spare = findSpare(context, holding);
  if (!spare) return false;
  const { renewal_payments, renewal_period } = holding;
  const comes_again = termsWithDuration(context, holding);
  const renewal = { renew: 1, renewal_payments, renewal_period, comes_again } as const;
  clientPackages(context).change(holding.id, { passed_on: renewalSettings(spare) });
  // A free package must not make all later renewals free.
  if (!spare.renew || !soldTerms(spare).price) clientPackages(context).change(spare.id, renewal);
  return true;
}

const renewalSettings = (holding: Stored<ClientPackage>): RenewalSettings =>
  pick(holding, 'id', 'renew', 'renewal_payments', 'renewal_period', 'comes_again');

/** Takes a renewal back from the package that it was passed on to. False if that one doesn't renew any more. */
export function takeBackRenewal(context: Context, { passed_on }: ClientPackage): boolean {
  const spare = clientPackages(context).find(passed_on?.id);
  if (!passed_on || !spare?.renew) return false;
  clientPackages(context).change(spare.id, omit(passed_on, 'id'));
  return true;
}

/** "3 weekly payments" */
export function partsText(count: number, code: string): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === code);
  return `${count} ${period?.rolloverTitle.toLowerCase()} payments`;
}

export interface Renewal {
  readonly name: string;
  readonly price: number;
  /** The number of payments in which it is collected automatically; 0 if it is added to the amount owed. */
  readonly count: number;
  readonly period: string;
  /** "taken from the stored credit card" */
  readonly payment: string;
  /** "Gold will then renew, and $600.00 will be taken from the stored credit card." (markup) */
  readonly text: string;
}

/** Returns the renewal that using the next credit will cause. Null if there is none, or it is free. */
export function renewalOf(
  context: Context,
  holding: Stored<ClientPackage>,
  isClass: boolean,
): Renewal | null {
  const { renew, renewal_payments, renewal_period: period } = holding;
  const { name, price } = soldTerms(holding);
  const isLast = packageCredits(holding, isClass) === 1 && packageCredits(holding, !isClass) === 0;
  if (!renew || !price || !isLast || findSpare(context, holding)) return null;
  const type = storedPaymentType(context, holding.client_id);
  const count = type ? renewal_payments : 0;
  const parts = count > 1 ? `, in ${partsText(count, period)}` : '';
  const payment =
    type && count
      ? `taken from the stored ${isInstantPayment(type) ? 'credit card' : 'bank account'}${parts}`
      : 'added to the amount owed';
  return {
    name,
    price,
    count,
    period,
    payment,
    text: markup`<b>${name}</b> will then renew, and <b>${context.price(price)}</b> will be ${payment}.`,
  };
}

/** Whether a client who agreed to a renewal also accepts this one: the same, or a cheaper one. */
export const isAccepted = ({ name, price, count, period }: Renewal, agreed?: Renewal): boolean =>
  agreed !== undefined &&
  price <= agreed.price &&
  name === agreed.name &&
  count === agreed.count &&
  period === agreed.period;

const costText = (context: Context, { price, payment }: Renewal, withPrice: boolean) =>
  withPrice ? `: ${context.price(price)} ${payment}` : '';

/** ", then it renews: $600.00 taken from the stored credit card"; "" without a renewal. */
export const renewalNote = (context: Context, renewal: Renewal | null | undefined, withPrice: boolean) =>
  renewal ? `, then it renews${costText(context, renewal, withPrice)}` : '';

/** The same on a line of its own, as lists of options cut off the end of a long line. */
export const renewalLine = (context: Context, renewal: Renewal | null | undefined, withPrice: boolean) =>
  renewal ? `Then renews${costText(context, renewal, withPrice)}` : '';
