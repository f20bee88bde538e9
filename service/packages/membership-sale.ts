/*
 * Turns a catalogue membership and the client's own values into a stored membership with its
 * periods, and takes the first money for it. The terms are built and the periods planned before
 * anything is stored, then the sale takes one of two paths. An upfront sale gets a single charge
 * split over its periods, while other sales leave charging and collecting to `saveMembership`,
 * period by period. Both paths end in `saveMembership`, which marks the periods that have begun.
 */
import { addMoney, splitMoney } from '../../src/app/core/records/money.ts';
import type { Membership } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { addCharge } from '../finances/ledger.ts';
import { requirePayment } from '../finances/collect.ts';
import { requirePaymentMethod, collectionRefusal } from '../finances/stored-payment-methods.ts';
import { plannedPeriods, saveMembership } from './membership-periods.ts';
import { paymentOf } from './period-payments.ts';
import { NO_PAUSE, owedFor } from './periods.ts';
import { chargeFor, clientMemberships, paymentFor } from './records.ts';
import type { ClientMembership, PaymentPeriod } from './records.ts';

/** Sells a membership and charges for the periods that have begun. Missing values come from the catalogue. */
export function sellMembership(
  context: Context,
  membership: Stored<Membership>,
  values: Partial<ClientMembership> & Pick<ClientMembership, 'client_id' | 'start_date'>,
  {
    isCollected = false,
    isLeftOut = () => false,
    upfrontPrice,
  }: {
    /** Whether its periods are collected from the client's stored payment method. */
    readonly isCollected?: boolean;
    /** Whether a period is skipped. The first one is number 1. */
    readonly isLeftOut?: (number: number) => boolean;
    /** The total price, if all periods are paid now. */
    readonly upfrontPrice?: number;
  } = {},
): Stored<ClientMembership> {
  const now = timeOf(context.now);
  // The order of the spreads matters, as later values win: an `owing` of 40 in `values` replaces a
  // catalogue price of 50, and new periods then cost 40. A key that is present but undefined
  // replaces the catalogue's value too, so leave it out instead.
  const terms: ClientMembership = {
    membership_id: membership.id,
    membership_name: membership.name,
    original_name: membership.name,
    membership_description: membership.membership_description,
    type: 'active',
    payment_category_id: membership.payment_category_id,
    owing: membership.payment_amount,
    discount_id: null,
    subscription_discount: 0,
    term_period: membership.term_period,
    term_count: membership.term_count,
    unlimited_membership: membership.unlimited_membership,
    minimal_term: membership.minimal_term,
    count_sessions: membership.count_sessions,
    count_classes: membership.count_classes,
    count_sessions_period: membership.count_sessions_period,
    count_classes_period: membership.count_classes_period,
    is_accumulate_membership: membership.is_accumulate_membership,
    is_accumulate_membership_has_expire: membership.is_accumulate_membership_has_expire,
    accumulate_membership_expire_periods: membership.accumulate_membership_expire_periods,
    ...NO_PAUSE,
    upfront_paid: 0,
    charge_id: null,
    clientpay_recurring_payment_id: null,
    periods: [],
    uses: [],
    created: now,
    updated_date: now,
    ...(upfrontPrice !== undefined && { upfront_paid: 1 }),
    ...values,
  };
  // An upfront sale gets no link even if `isCollected` is set. It is then collected as one payment
  // below.
  const isLinked = isCollected && !terms.upfront_paid;
  const holding = isLinked
    ? { ...terms, clientpay_recurring_payment_id: createPaymentLink(context, terms) }
    : terms;
  const leftOut = { deleted: 1, skip_charge: 1, skip_credits: 1 } as const;
  // The periods get their ids here. Later saves plan them again but reuse the stored ones by
  // position, so the ids and the skipped marks stay.
  const periods = plannedPeriods(context, holding).map((period, index) =>
    isLeftOut(index + 1) ? { ...period, ...leftOut } : period,
  );
  // The membership has to be stored before it is charged, because charging a period looks it up by
  // its id.
  const added = clientMemberships(context).add(holding);
  if (holding.upfront_paid) {
    const charged = chargeUpfront(context, added, periods, upfrontPrice);
    if (isCollected) requirePayment(context, { ...paymentFor(charged), amount: upfrontPrice ?? 0 });
    // Nothing is charged twice here: the periods now share the membership's `charge_id`, which
    // makes them prepaid.
    return saveMembership(context, charged, {});
  }
  const begun = saveMembership(context, added, { periods });
  if (begun.periods.some((period) => paymentOf(context, period) === 'failed'))
    throw collectionRefusal(context, holding.client_id);
  return begun;
}

/** Adds one charge for all periods, and splits the amount between them. */
function chargeUpfront(
  context: Context,
  holding: Stored<ClientMembership>,
  periods: readonly PaymentPeriod[],
  amount = addMoney(...periods.map(owedFor)),
): Stored<ClientMembership> {
  const { id: item_id, created: date } = holding;
  const charge_id = addCharge(context, { ...chargeFor(holding), date, amount, item_id });
  // Skipped periods get a part as well, since the amount is divided by the number of all periods.
  const parts = splitMoney(amount, periods.length);
  return clientMemberships(context).change(item_id, {
    charge_id,
    periods: periods.map((period, index) => ({ ...period, amount: parts[index] ?? 0, charge_id })),
  });
}

/** Returns an id that marks the membership as paid automatically. */
export function createPaymentLink(
  context: Context,
  { client_id, owing }: Pick<ClientMembership, 'client_id' | 'owing'>,
): string {
  // Both checks come before the id is made, so a refused sale stores no membership. The id isn't
  // saved here; the caller has to put it on the membership.
  requirePaymentMethod(context, client_id);
  if (!owing) throw refuse('There is nothing to pay for this membership.');
  return context.service.store.nextId();
}
