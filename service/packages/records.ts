import type { CarryOver, MembershipTerms } from '../catalogue/package-records.ts';
import type { Sale } from '../catalogue/sold.ts';
import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import type { Instalment, OwnAmount, Pause, PeriodTerms, Span } from './periods.ts';

/** A credit that an event has taken. */
export interface CreditUse {
  readonly event_id: string;
  /** Whose place it pays for, when that is another one of the family. */
  readonly client_id?: string;
  readonly is_class: 0 | 1;
  /** When and what, as it was booked: "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  readonly description: string;
}

interface Held extends Sale {
  readonly type: 'active' | 'cancelled' | 'finished';
  readonly payment_category_id: string;
  /** What the client owes for it, for a membership in each period: the price less the discount. */
  readonly owing: number;
  readonly discount_id: string | null;
  /** Per cent. */
  readonly subscription_discount: number;
  readonly uses: readonly CreditUse[];
  /** The client has removed what was to pay for it. */
  readonly is_unsecured?: 0 | 1;
  /** It was paid from what the client had stored, until that was removed. */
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
}

export interface ClientPackage extends Held {
  readonly package_id: string;
  /** What it is called for this client, and what in the catalogue. */
  readonly name: string;
  readonly package_name: string;
  readonly package_description: string;
  /** Before the discount, which counts for one sale. */
  readonly price: number;
  readonly charge_id: string | null;
  readonly count_sessions: number;
  readonly count_classes: number;
  readonly expiry_date: string | null;
  readonly renew: 0 | 1;
  /** Older packages lack some of these terms, and are renewed with their current ones. */
  readonly comes_again?: Partial<SoldTerms>;
  /** In how many payments a renewal is taken from what the client has stored; 0 when it isn't. */
  readonly renewal_payments: number;
  readonly renewal_period: string;
  /** Payments still to be taken for it. */
  readonly instalments: readonly Instalment[];
  /** The package that it was given anew as when it was used up. */
  readonly renewed_as?: string | null;
  /** Which notices have told of which last day. */
  readonly told?: readonly string[];
  /** Still in the history, but it costs nothing any more. */
  readonly deleted: 0 | 1;
}

export interface PaymentPeriod extends Span, PeriodTerms, OwnAmount {
  readonly id: string;
  readonly skip_credits: 0 | 1;
  /** Its day has come, and whatever it costs has been charged. */
  readonly has_begun: 0 | 1;
  readonly charge_id: string | null;
  readonly payment_id: string | null;
  /** The client's way to pay was tried and gave nothing. */
  readonly has_failed: 0 | 1;
  /** A suspension has kept its payment from being taken. */
  readonly is_held?: 0 | 1;
  /** Since this day a held payment has been due, but nothing was owed. */
  readonly settled_since?: string;
}

export interface ClientMembership extends Held, Pause, CarryOver, MembershipTerms {
  readonly membership_id: string;
  /** What it is called for this client, and what in the catalogue. */
  readonly membership_name: string;
  readonly original_name: string;
  readonly membership_description: string;
  readonly start_date: string;
  readonly upfront_paid: 0 | 1;
  /** The days of earlier pauses, by which it ends later: their time has been paid. */
  readonly paused_days?: number;
  /** The one charge of a membership that is paid upfront. */
  readonly charge_id: string | null;
  /** Set while its periods are paid from what the client has stored. */
  readonly clientpay_recurring_payment_id: string | null;
  /** Of a rollover those that have begun and the next ones. */
  readonly periods: readonly PaymentPeriod[];
  readonly updated_date: string;
}

export type Holding = Stored<ClientPackage> | Stored<ClientMembership>;

/** What it is called for its client. */
export const nameOf = (held: ClientPackage | ClientMembership) =>
  'package_id' in held ? held.name : held.membership_name;

/** How the books name what is owed for it, and what is paid. */
export const chargeFor = (held: ClientPackage | ClientMembership) => ({
  client_id: held.client_id,
  category_id: held.payment_category_id,
  description: nameOf(held),
});
export const paymentFor = (held: Holding) => ({
  client_id: held.client_id,
  category_id: held.payment_category_id,
  notes: nameOf(held),
  item_id: held.id,
});

export const clientPackages = (context: Context): Collection<ClientPackage> =>
  context.collection('client_package');
export const clientMemberships = (context: Context): Collection<ClientMembership> =>
  context.collection('client_membership');

/** Payments for it are planned. A package that is brought back goes on with those that were left. */
export const isInParts = ({ type, deleted, instalments, was_collected }: ClientPackage) =>
  type !== 'cancelled' && !deleted && !was_collected && instalments.length > 0;

export const isRunning = ({ type }: Pick<Held, 'type'>) => type === 'active';

/** For lists of a client: what the family holds now, or has held before. */
export const HELD = {
  isTheirs: onAccountOf,
  where:
    ({ mode }: Fields) =>
    (held: Pick<Held, 'type'>) =>
      isRunning(held) === (mode !== 'history'),
};

/** "unlimited" or "3 left" */
export const leftText = (left: number) => (left === -1 ? 'unlimited' : `${left} left`);

/** "unlimited", "3 left from 10", or "" when none were given. */
export function creditsText(given: number, left: number): string {
  if (given === -1) return 'unlimited';
  return given ? `${left} left from ${given}` : '';
}
