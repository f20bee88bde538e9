import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import { isForSale } from './sold.ts';
import type { Sold } from './sold.ts';

/** A count of -1 means unlimited. */
interface Credits {
  readonly count_sessions: number;
  readonly count_classes: number;
}

export interface Package extends Sold, Credits {
  readonly package_description: string;
  readonly total_cost: number;
  /** A period code of the app's repeat types, and the number of periods. 0 if the package has no term. */
  readonly package_term_period: string;
  readonly package_term_count: number;
}

/** Whether a membership's unused credits are carried over. */
export interface CarryOver {
  readonly is_accumulate_membership: 0 | 1;
  readonly is_accumulate_membership_has_expire: 0 | 1;
  /** In payment periods. */
  readonly accumulate_membership_expire_periods: number;
}

/** How long a membership runs, and how often it gives credits. */
export interface MembershipTerms extends Credits {
  readonly term_period: string;
  /** 0 for a rollover, which runs until it is cancelled. */
  readonly term_count: number;
  readonly unlimited_membership: 0 | 1;
  readonly minimal_term: number | null;
  readonly count_sessions_period: string;
  readonly count_classes_period: string;
}

export interface Membership extends Sold, CarryOver, MembershipTerms {
  readonly membership_description: string;
  readonly payment_amount: number;
  readonly allow_once_off_purchase: 0 | 1;
}

export const packages = (context: Context): Collection<Package> => context.collection('package');
export const memberships = (context: Context): Collection<Membership> => context.collection('membership');

export const packagesForSale = (context: Context): readonly Stored<Package>[] =>
  packages(context).where((pack) => isForSale(context, pack, pack.total_cost));

/** Memberships need a stored payment method, and PayPal doesn't store any. */
export const membershipsForSale = (context: Context): readonly Stored<Membership>[] =>
  context.business.payment_gateway
    ? memberships(context).where((membership) => isForSale(context, membership, membership.payment_amount))
    : [];
