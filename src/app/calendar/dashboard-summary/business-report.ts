import { format } from '@core/records/days';
import { readNumber } from '@core/records/money';

/** The business in figures. Who may not see its money is sent none. */
export interface BusinessReport {
  readonly earned_this_month?: string | number;
  readonly total_owing_reconciled?: string | number;
  readonly bookings_this_month?: string | number;
  readonly clients_active?: string | number;
  readonly clients_waiting?: string | number;
}

/** What was paid in each month, from the first to the last: "Mar 2026". */
export interface PaymentMonths {
  readonly values: readonly number[];
  readonly labels: readonly string[];
}

/** A year of months, of which those without payments are left out. The service sends the latest first. */
const MONTHS = 12;

export function paymentMonths(recorded: Readonly<Record<string, unknown>> | null | undefined): PaymentMonths {
  const months = Object.entries(recorded ?? {})
    .slice(0, MONTHS)
    .map(([month, amount]) => ({ label: format('MMM yyyy', month, 'yyyy-MM'), value: readNumber(amount) }))
    .filter(({ value }) => value > 0)
    .reverse();
  return { values: months.map(({ value }) => value), labels: months.map(({ label }) => label) };
}
