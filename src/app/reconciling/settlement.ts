/** The package or membership a spot is deducted from. */
export interface DeductedCredit {
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
}

/** A trainer's decision about a client's spot after the event. */
export interface Decision {
  readonly attendance: string;
  /** False waives the charge for clients who didn't attend. */
  readonly isCharged: boolean;
  /** Null if money is charged. */
  readonly credit: DeductedCredit | null;
  readonly amount: number;
  /** Take a payment right away. */
  readonly isPaying?: boolean;
}

/** The final cost of a spot: a credit, money or nothing. */
export interface Outcome extends DeductedCredit {
  readonly charged: number;
  readonly isPaid: boolean;
}

export const ATTENDED = 'attended';
export const ATTENDANCE: readonly string[] = [ATTENDED, 'missed', 'cancelled', 'rescheduled'];

const NOTHING: Outcome = { client_package_id: null, client_membership_id: null, charged: 0, isPaid: false };

/**
 * Applies a decision. Spots paid for when booking are never charged again, and no spot costs both a credit and money.
 */
export function outcomeOf(
  { attendance, isCharged, credit, amount, isPaying = false }: Decision,
  booked: { readonly booked_paid?: unknown; readonly charged: number },
): Outcome {
  if (booked.booked_paid) return { ...NOTHING, charged: booked.charged };
  if (!isCharged && attendance !== ATTENDED) return { ...NOTHING, isPaid: isPaying };
  if (!credit) return { ...NOTHING, charged: amount, isPaid: isPaying };
  const { client_package_id, client_membership_id } = credit;
  return { ...NOTHING, client_package_id, client_membership_id };
}
