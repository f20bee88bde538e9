/** A suspension of Paysmart payments, with the field names of the request. Days are "yyyy-MM-dd". */
export interface Suspension {
  readonly is_unlimited_suspension: boolean;
  readonly suspension_start_date: string | null;
  /** Ignored if the suspension is unlimited. */
  readonly suspension_end_date: string | null;
  readonly show_suspension_fee: boolean;
  readonly suspension_fee: number | null;
  readonly suspension_fee_frequency: string;
}

export const FEE_FREQUENCIES = [
  { key: 'OneOff', title: 'One-off' },
  { key: 'Ongoing', title: 'Ongoing' },
] as const;

export const newSuspension = (): Suspension => ({
  is_unlimited_suspension: false,
  suspension_start_date: null,
  suspension_end_date: null,
  show_suspension_fee: false,
  suspension_fee: 0,
  suspension_fee_frequency: FEE_FREQUENCIES[0].key,
});

/** Validation errors of the dates, for the form and for the service. */
export function findSuspensionErrors(
  {
    is_unlimited_suspension,
    suspension_start_date: start,
    suspension_end_date: end,
  }: Pick<Suspension, 'is_unlimited_suspension' | 'suspension_start_date' | 'suspension_end_date'>,
  today: string,
) {
  const isTooEarly = Boolean(end && start && end < start);
  return {
    suspension_start_date: !(start && start > today) && 'Start date must be in the future',
    suspension_end_date:
      !is_unlimited_suspension &&
      (end ? isTooEarly && 'End date must be greater than start date' : 'Please enter suspension end date'),
  };
}
