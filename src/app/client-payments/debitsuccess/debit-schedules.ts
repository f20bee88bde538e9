/** Schedules and suspensions of payments at Debitsuccess. Days are "yyyy-MM-dd". */

export interface NewSchedule {
  readonly start: string | null;
  readonly amount: number | null;
  /** One of `RepeatTypes`. */
  readonly frequency: string;
  /** When the previous schedule ends. By default, it ends on the day before the new one starts. */
  readonly previousEnd: string | null;
}

export interface NewSuspension {
  readonly indefinite: boolean;
  readonly paymentCycles: boolean;
  readonly start: string | null;
  /** Only used with `paymentCycles`. */
  readonly cycles: number | null;
  readonly fee: number | null;
  readonly feeFrequency: string;
}

export const FEE_FREQUENCIES = [
  { key: 'OneOff', title: 'One-off' },
  { key: 'Weekly', title: 'Weekly' },
  { key: 'Fortnightly', title: 'Fortnightly' },
  { key: 'FourWeekly', title: '4-weekly' },
  { key: 'Monthly', title: 'Monthly' },
] as const;

export const newSuspension = (): NewSuspension => ({
  indefinite: true,
  paymentCycles: false,
  start: null,
  cycles: null,
  fee: 0,
  feeFrequency: '',
});

const startError = (start: string | null, today: string) =>
  !(start && start > today) && 'Start date must be in the future';

/** Validation errors, for the form and for the service. */
export const scheduleErrors = (
  { start, amount, previousEnd }: Omit<NewSchedule, 'frequency'>,
  today: string,
) => ({
  start: startError(start, today),
  amount: !(Number(amount) > 0) && 'Amount must be above 0',
  previousEnd:
    Boolean(previousEnd && start && previousEnd < start) && 'End date should not be less than start date',
});

/** Validation errors, for the form and for the service. */
export const suspensionErrors = (
  { start, paymentCycles, cycles }: Pick<NewSuspension, 'start' | 'paymentCycles' | 'cycles'>,
  today: string,
) => ({
  start: startError(start, today),
  cycles: paymentCycles && !(Number(cycles) > 0) && 'Number of Payment Cycles must be above  0',
});
