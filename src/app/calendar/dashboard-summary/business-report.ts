import { format } from '@core/records/days';
import { readNumber } from '@core/records/money';

/** Key figures of the business. Amounts are missing if the user isn't allowed to see them. */
export interface BusinessReport {
  readonly earned_this_month?: string | number;
  readonly total_owing_reconciled?: string | number;
  readonly bookings_this_month?: string | number;
  readonly clients_active?: string | number;
  readonly clients_waiting?: string | number;
}

/** Payments per month, earliest first. The labels look like "Mar 2026". */
export interface PaymentMonths {
  readonly values: readonly number[];
  readonly labels: readonly string[];
}

/** The chart covers the last year, without months in which nothing was paid. The service sends the latest month first. */
const MONTHS = 12;

export function paymentMonths(recorded: Readonly<Record<string, unknown>> | null | undefined): PaymentMonths {
  const months = Object.entries(recorded ?? {})
    .slice(0, MONTHS)
    .map(([month, amount]) => ({ label: format('MMM yyyy', month, 'yyyy-MM'), value: readNumber(amount) }))
    .filter(({ value }) => value > 0)
    .reverse();
  return { values: months.map(({ value }) => value), labels: months.map(({ label }) => label) };
}
