import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { hasFailed, isPending, isReceived, ledgerOf, payments, receivedIn } from '../finances/ledger.ts';
import type { Charge, Ledger, Payment } from '../finances/ledger.ts';
import { paidItems } from '../finances/paid-items.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { creditDay } from './credits.ts';
import { owedToday } from './falling-due.ts';
import { isPrepaid } from './membership-periods.ts';
import { paymentOf } from './period-payments.ts';
import { owedFor } from './periods.ts';
import { clientPackages } from './records.ts';
import type { ClientMembership, ClientPackage, Holding, PaymentPeriod } from './records.ts';

/** All payments for an item, oldest first, with those that were declined. */
const attemptsFor = (context: Context, id: string) =>
  payments(context).where(({ item_id }) => item_id === id);

/** Whether a payment was tried, but the last one failed or none has arrived yet. A refund doesn't count as a debt. */
function isOutstanding(context: Context, { id }: Holding): boolean {
  const attempts = attemptsFor(context, id);
  const last = attempts.at(-1);
  return last !== undefined && (hasFailed(last) || !attempts.some(isReceived));
}

function isPackageOpen(context: Context, holding: Stored<ClientPackage>): boolean {
  const { client_id, instalments, is_unsecured, was_collected } = holding;
  const isSecured =
    storedPaymentType(context, client_id) !== null && !was_collected && instalments.length > 0;
  const isLate = instalments.some(({ has_failed }) => has_failed);
  return isOutstanding(context, holding) || (isSecured ? isLate : Boolean(is_unsecured));
}

/**
 * Whether the payment for a renewal is pending and the package before it was paid. The client can then use it already,
 * like the next period of a membership.
 */
function isPaidRenewalPending(context: Context, { id }: Holding): boolean {
  const [previous] = clientPackages(context).where(({ renewed_as }) => renewed_as === id);
  const last = attemptsFor(context, id).at(-1);
  return previous !== undefined && !isPackageOpen(context, previous) && last !== undefined && isPending(last);
}

/** Whether the payment for a period was declined, even if the provider is trying again. */
const wasDeclined = (context: Context, period: PaymentPeriod): boolean =>
  paymentOf(context, period) === 'failed' ||
  (period.payment_id !== null &&
    attemptsFor(context, period.id).some((payment) => hasFailed(payment) || Boolean(payment.retries)));

/**
 * Whether a package or membership, or its periods up to this one, have been paid for: by payments that match their price, or
 * as the client owes nothing. A pending payment only counts towards another item that it was collected for.
 */
function isSettled(context: Context, holding: Holding, period?: PaymentPeriod): boolean {
  const ledger = ledgerOf(context, holding.client_id);
  const periods = 'membership_id' in holding ? holding.periods : [];
  const own = [holding.id, ...periods.map(({ id }) => id)];
  const later = period ? periods.filter(({ from }) => from > period.from).map(({ id }) => id) : [];
  const charges = ledger.charges.filter(({ item_id = '' }) => !later.includes(item_id));
  const due = charges.filter(({ item_id = '' }) => own.includes(item_id));
  const isForOther = ({ item_id = '' }: Payment) =>
    !own.includes(item_id) && charges.some((charge) => charge.item_id === item_id);
  const payments = ledger.payments.filter((payment) => !isPending(payment) || isForOther(payment));
  if (due.length && arePaid(due, { ...ledger, payments })) return true;
  return owedToday(context, holding.client_id, { charges, payments }) <= 0;
}

/** Whether each charge has been paid in full by the payments that match it. */
function arePaid(charges: readonly Charge[], ledger: Ledger): boolean {
  const items = paidItems(ledger);
  const paidFor = (item?: string) => ledger.payments.filter(({ id }) => items.get(id) === item);
  return charges.every(({ item_id, amount }) => receivedIn(paidFor(item_id)) >= amount);
}

const hasPaid = (context: Context, { periods }: ClientMembership): boolean =>
  periods.some((period) => paymentOf(context, period) === 'paid');

/**
 * Whether periods can be used before they are paid: yes, unless a payment was declined and is still owed. That no longer matters
 * once the client has paid for any period.
 */
function canPayLater(context: Context, holding: Stored<ClientMembership>): boolean {
  if (hasPaid(context, holding)) return true;
  const declined = holding.periods.findLast((period) => wasDeclined(context, period));
  return !declined || isSettled(context, holding, declined);
}

function isPeriodPaid(context: Context, holding: Stored<ClientMembership>, period: PaymentPeriod): boolean {
  const payment = paymentOf(context, period);
  if (payment === 'paid' || !owedFor(period)) return true;
  if (payment === null && !holding.is_unsecured)
    return canPayLater(context, holding) || isSettled(context, holding, period);
  const isOnItsWay = payment === 'pending' && (hasPaid(context, holding) || !holding.is_unsecured);
  if (isOnItsWay && canPayLater(context, holding)) return true;
  return period.has_begun === 1 && isSettled(context, holding, period);
}

/**
 * Whether clients can use a package or membership to book events on this day. Its credits must be paid, or be
 * collected automatically. If the business sold them to be paid by hand, they can be used from the start. So can
 * memberships while their first bank payment is pending, unless it is for the whole term.
 */
export function isPaidFor(context: Context, holding: Holding, day: string): boolean {
  if (!('membership_id' in holding))
    return (
      !isPackageOpen(context, holding) ||
      isPaidRenewalPending(context, holding) ||
      isSettled(context, holding)
    );
  const period = holding.periods.find(({ from, to }) => from <= day && day < to);
  // For a rollover, only the next periods exist yet.
  if (!period) return !holding.is_unsecured;
  if (isPrepaid(holding, period)) return !isOutstanding(context, holding) || isSettled(context, holding);
  return isPeriodPaid(context, holding, period);
}

/** Refuses to let clients remove their payment method while it is needed for bookings with unpaid credits. */
export function requireNoBookings(context: Context, holdings: readonly Holding[]): void {
  const now = timeOf(context.now);
  const open = holdings.flatMap((holding) =>
    holding.uses.filter(
      (use) => use.date > now && !isPaidFor(context, { ...holding, is_unsecured: 1 }, creditDay(use)),
    ),
  );
  if (open.length)
    throw refuse(
      `This payment method is still needed for ${counted(open.length, 'booking')}. Please cancel ${open.length > 1 ? 'them' : 'it'} first, or replace it with another payment method.`,
    );
}
