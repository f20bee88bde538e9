import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';

/** A count of -1 is unlimited. */
interface Sold {
  readonly name: string;
  readonly service_category_id: string;
  readonly payment_category_id: string;
  readonly count_sessions: number;
  readonly count_classes: number;
  readonly allow_purchase: 0 | 1;
  readonly discounts_ids: readonly string[];
  readonly allow_limit_discount: number;
  readonly order: number;
}

export interface Package extends Sold {
  readonly package_description: string;
  readonly total_cost: number;
  /** A period code of the app's repeat types, with its count. */
  readonly package_term_period: string;
  readonly package_term_count: number;
}

export interface Membership extends Sold {
  readonly membership_description: string;
  readonly payment_amount: number;
  readonly term_period: string;
  /** 0 rolls over for ever. */
  readonly term_count: number;
  readonly unlimited_membership: 0 | 1;
  readonly minimal_term: number | null;
  readonly count_sessions_period: string;
  readonly count_classes_period: string;
  readonly allow_once_off_purchase: 0 | 1;
}

type HoldingState = 'active' | 'paused' | 'cancelled' | 'finished';

interface Holding {
  readonly client_id: string;
  readonly type: HoldingState;
  readonly owing: number;
  readonly count_sessions: number;
  readonly count_classes: number;
  readonly count_sessions_leave: number;
  readonly count_classes_leave: number;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date_added: string;
}

export interface ClientPackage extends Holding {
  readonly package_id: string;
  readonly package_name: string;
  readonly package_description: string;
  readonly expiry_date: string | null;
  readonly renew: 0 | 1;
  readonly renew_make_payment: 0 | 1;
}

export interface ClientMembership extends Holding {
  readonly membership_id: string;
  readonly membership_name: string;
  readonly start_date: string;
  /** Nothing for a rollover. */
  readonly end_date: string | null;
  readonly payment_amount: number;
  readonly term_count: number;
  readonly term_period: string;
  readonly unlimited_membership: 0 | 1;
}

export const packages = (context: Context): Collection<Package> => context.collection('package');
export const memberships = (context: Context): Collection<Membership> => context.collection('membership');
export const clientPackages = (context: Context): Collection<ClientPackage> =>
  context.collection('client_package');
export const clientMemberships = (context: Context): Collection<ClientMembership> =>
  context.collection('client_membership');

export const isRunning = ({ type }: { readonly type: HoldingState }) =>
  type === 'active' || type === 'paused';

/** "unlimited", "3 left from 10", or "" when none were given. */
export function creditsText(given: number, left: number): string {
  if (given === -1) return 'unlimited';
  return given ? `${left} left from ${given}` : '';
}
