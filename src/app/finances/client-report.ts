import type { ServerRecord } from '@core/data/reply';
import { formatMoney } from '@core/records/money';

interface Package {
  /** The holder, who may be another family member. */
  readonly client_id?: string;
  readonly package_name?: string;
  readonly cost: string;
  readonly sessions?: string | number;
  readonly classes?: string | number;
  /** The expiry date as text. */
  readonly '0'?: string;
}

interface Membership {
  readonly client_id?: string;
  readonly client_membership_name?: string;
  /** Markup with the price and period: "<b>$89.00</b> / month" */
  readonly payment?: string;
  readonly cost: string;
  readonly date?: string;
  readonly duration?: string;
  readonly sessions?: string | number;
  readonly classes?: string | number;
}

const AMOUNTS = [
  'owing_reconciled',
  'total_paid',
  'amountdue',
  'amountcredit',
  'on_its_way',
  'paid_this_month',
  'paid_last_month',
  'last_payment_amount',
  'next_payment_amount',
] as const;

type Moment = { readonly date?: string } | string | null;

/** A client's money, bookings and plans at a glance. Amounts are formatted, or null if there is none. */
export type ClientReport = Readonly<Partial<Record<(typeof AMOUNTS)[number], string | null>>> & {
  /** Nothing is due or in credit. */
  readonly isBalanced?: boolean;
  readonly last_payment_date?: string;
  readonly next_payment_date?: string;
  /** The next payment is a retry of a failed one. */
  readonly next_payment_refused?: 0 | 1;
  readonly total_transactions?: string | number;
  readonly packages?: readonly Package[];
  readonly memberships?: readonly Membership[];
  readonly total_booking_sessions?: string | number;
  readonly total_booking_clases?: string | number;
  readonly last_booking?: Moment;
  readonly next_booking?: Moment;
  readonly last_booking_under_text?: string;
  readonly next_booking_under_text?: string;
  readonly upcoming_events_count?: string | number;
  readonly upcoming_sessions?: string | number;
  readonly upcoming_clases?: string | number;
  readonly workout_assigns?: string | number;
  readonly nutrition_assigns?: string | number;
  /** Including workouts without a date. */
  readonly upcoming_workout?: string | number;
  readonly unscheduled_workout?: string | number;
  readonly upcoming_nutrition?: string | number;
  readonly assessments_count?: string | number;
  readonly last_assessment?: Moment;
};

/** Formats the amounts of a report. Every page that shows a client's money uses this. */
export function clientReport(sent: ServerRecord, currencySign?: string | null): ClientReport {
  const price = (amount: unknown) => formatMoney(currencySign, amount);
  const amounts = AMOUNTS.map((name) => [name, sent[name] ? price(sent[name]) : null]);
  return {
    ...sent,
    ...Object.fromEntries(amounts),
    isBalanced: Number.parseFloat(String(sent['amountdue'])) === 0,
    packages: rows(sent['packages']).map((row) => ({ ...row, cost: price(row['cost']) })),
    memberships: rows(sent['memberships']).map((row) => ({ ...row, cost: price(row['payment']) })),
  };
}

export const nextPaymentLabel = ({ next_payment_refused }: ClientReport): string =>
  next_payment_refused ? 'Payment failed, next attempt' : 'Next payment';

const rows = (list: unknown): readonly ServerRecord[] => (Array.isArray(list) ? list : []);
