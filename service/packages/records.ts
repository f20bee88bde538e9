import type { CarryOver, MembershipTerms } from '../catalogue/package-records.ts';
import type { Sale } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { Records } from '../core/kind.ts';
import { recordFor } from '../core/list.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import { onAccountOf } from '../finances/account-of.ts';
import type { Instalment, Pause, PeriodTerms, Span } from './periods.ts';

/** A credit that was used for an event. */
export interface CreditUse {
  readonly event_id: string;
  /** The family member it pays for, if not the client who has the package or membership. */
  readonly client_id?: string;
  readonly is_class: 0 | 1;
  /** Date and description at the time of booking. The date is "yyyy-MM-dd HH:mm:ss". */
  readonly date: string;
  readonly description: string;
  /** The day whose credit it uses, if the event was moved to a week or month without credits left. */
  readonly credit_day?: string;
}

interface Held extends Sale {
  readonly type: 'active' | 'cancelled' | 'finished';
  /** When it was cancelled: "yyyy-MM-dd HH:mm:ss" */
  readonly cancelled_on?: string;
  readonly payment_category_id: string;
  /** The price less the discount. For a membership, per period. */
  readonly owing: number;
  readonly discount_id: string | null;
  /** In per cent. */
  readonly subscription_discount: number;
  readonly uses: readonly CreditUse[];
  /** Set if the client has removed the payment method that it needs. */
  readonly is_unsecured?: 0 | 1;
  /** Set if it was paid automatically until the payment method was removed. */
  readonly was_collected?: 0 | 1;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly created: string;
}

/** A package as it was sold, without later corrections. Its renewal has the same terms. */
export interface SoldTerms extends Pick<
  ClientPackage,
  'name' | 'price' | 'count_sessions' | 'count_classes'
> {
  /** Days of validity, or null without an expiry date. */
  readonly days: number | null;
  /** The duration in the catalogue, if it was sold for that. A month doesn't always have as many days. */
  readonly term: { readonly count: number; readonly period: string } | null;
}

/** Whether and how a package renews. */
export type RenewalSettings = Pick<
  Stored<ClientPackage>,
  'id' | 'renew' | 'renewal_payments' | 'renewal_period' | 'comes_again'
>;

export interface ClientPackage extends Held {
  readonly package_id: string;
  /** The name for this client. `package_name` is the one in the catalogue. */
  readonly name: string;
  readonly package_name: string;
  readonly package_description: string;
  /** Before the discount, which only applies to this sale. */
  readonly price: number;
  readonly charge_id: string | null;
  readonly count_sessions: number;
  readonly count_classes: number;
  readonly expiry_date: string | null;
  readonly renew: 0 | 1;
  /** Set if it renewed until it was cancelled. It will do so again if it is restored. */
  readonly was_renewing?: 0 | 1;
  /** Older packages lack some of these terms, and are renewed with their current ones. */
  readonly comes_again?: Partial<SoldTerms>;
  /** The number of payments in which a renewal is collected automatically; 0 if it is paid by hand. */
  readonly renewal_payments: number;
  /** The number of payments before renewals were turned off or paid by hand. It applies again afterwards. */
  readonly earlier_renewal_payments?: number;
  readonly renewal_period: string;
  /** Payments that are still to be collected. */
  readonly instalments: readonly Instalment[];
  /** The id of the package that renewed this one. */
  readonly renewed_as?: string | null;
  /** If another package took over this one's renewal: that package's id, and how it renewed until then. */
  readonly passed_on?: RenewalSettings | null;
  /** The expiry notices that were sent, each as "notice date". */
  readonly told?: readonly string[];
  /** A deleted package stays in the history, but is no longer charged. */
  readonly deleted: 0 | 1;
}

export interface PaymentPeriod extends Span, PeriodTerms {
  readonly id: string;
  /** Whether the amount was set by hand. */
  readonly has_own_amount?: 0 | 1;
  readonly skip_credits: 0 | 1;
  /** Whether the first day has come, and the cost has been charged. */
  readonly has_begun: 0 | 1;
  readonly charge_id: string | null;
  readonly payment_id: string | null;
  /** 1 until money arrives, so that the period still counts as failed after its payment was removed from the list. */
  readonly has_failed: 0 | 1;
  /** Whether a suspension has prevented its payment. */
  readonly is_held?: 0 | 1;
  /** Since this day, nothing has been owed, although a held or failed payment is open. */
  readonly settled_since?: string;
}

/** Whether a new price applies to a period: not if it has begun, or its amount was set by hand. */
export const followsPrice = ({
  has_begun,
  has_own_amount,
}: Pick<PaymentPeriod, 'has_begun' | 'has_own_amount'>): boolean => !has_begun && !has_own_amount;

export interface ClientMembership extends Held, Pause, CarryOver, MembershipTerms {
  readonly membership_id: string;
  /** The name for this client. `original_name` is the one in the catalogue. */
  readonly membership_name: string;
  readonly original_name: string;
  readonly membership_description: string;
  readonly start_date: string;
  readonly upfront_paid: 0 | 1;
  /** Days paused so far. A membership that was paid upfront ends that many days later. */
  readonly paused_days?: number;
  /** The single charge of a membership that was paid upfront. */
  readonly charge_id: string | null;
  /** Set while its periods are collected automatically. */
  readonly clientpay_recurring_payment_id: string | null;
  /** For a rollover, those that have begun and the next ones. */
  readonly periods: readonly PaymentPeriod[];
  /** Earlier numbers of credits, each for the periods before the day in `until`. Oldest first. */
  readonly earlier_credits?: readonly {
    readonly until: string;
    readonly is_class: boolean;
    readonly count: number;
  }[];
  readonly updated_date: string;
}

export type Holding = Stored<ClientPackage> | Stored<ClientMembership>;

export const nameOf = (holding: ClientPackage | ClientMembership) =>
  'package_id' in holding ? holding.name : holding.membership_name;

export const chargeFor = (holding: ClientPackage | ClientMembership) => ({
  client_id: holding.client_id,
  category_id: holding.payment_category_id,
  description: nameOf(holding),
});
export const paymentFor = (holding: Holding) => ({
  client_id: holding.client_id,
  category_id: holding.payment_category_id,
  notes: nameOf(holding),
  item_id: holding.id,
});

export const clientPackages = (context: Context): Collection<ClientPackage> =>
  context.collection('client_package');
export const clientMemberships = (context: Context): Collection<ClientMembership> =>
  context.collection('client_membership');

/** Whether instalments are still to be collected. A restored package continues with those that were left. */
export const isInParts = ({ type, deleted, instalments, was_collected }: ClientPackage) =>
  type !== 'cancelled' && !deleted && !was_collected && instalments.length > 0;

export const isRunning = ({ type }: Pick<Held, 'type'>) => type === 'active';

/** Options for lists of a client's packages or memberships, including the family's. */
export const HELD = {
  isTheirs: onAccountOf,
  where:
    ({ mode }: Fields) =>
    (holding: Pick<Held, 'type'>) =>
      isRunning(holding) === (mode !== 'history'),
};

/** A package or membership that the user can see: in a family, also those that its members share. */
export function visibleHolding<T extends Held>(
  context: Context,
  holdings: Records<T>,
  id: unknown,
): Stored<T> {
  const holding = holdings(context).get(id);
  const isShared = context.isClient && onAccountOf(context, context.self)(holding);
  return isShared ? holding : recordFor(context, holdings, id);
}

/** "unlimited" or "3 left" */
export const leftText = (left: number) => (left === -1 ? 'unlimited' : `${left} left`);

/** "unlimited", "0 left" while an unlimited membership is paused, "3 left from 10", or "" when none were given. */
export function creditsText(given: number, left: number): string {
  if (given === -1) return leftText(left);
  return given ? `${left} left from ${given}` : '';
}
