/** What a spot in an event is deducted from: one of the client's packages or memberships. */
export interface Payer {
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
}

/** What a trainer decides about a client's spot once the event is over. */
export interface Decision {
  readonly attendance: string;
  /** Who didn't come may be let off. */
  readonly isCharged: boolean;
  /** Nothing when money is charged. */
  readonly payer: Payer | null;
  readonly amount: number;
  /** A payment is to be taken at once. */
  readonly isPaying?: boolean;
}

/** What a spot costs in the end: a credit, money, or nothing. */
export interface Outcome extends Payer {
  readonly charged: number;
  readonly isPaid: boolean;
}

export const ATTENDED = 'attended';
export const ATTENDANCE: readonly string[] = [ATTENDED, 'missed', 'cancelled', 'rescheduled'];

const NOTHING: Outcome = { client_package_id: null, client_membership_id: null, charged: 0, isPaid: false };

/**
 * What comes of a decision. What was paid when it was booked is never charged again; a credit and money are never taken
 * together.
 */
export function outcomeOf(
  { attendance, isCharged, payer, amount, isPaying = false }: Decision,
  booked: { readonly booked_paid?: unknown; readonly charged: number },
): Outcome {
  if (booked.booked_paid) return { ...NOTHING, charged: booked.charged };
  if (!isCharged && attendance !== ATTENDED) return { ...NOTHING, isPaid: isPaying };
  if (!payer) return { ...NOTHING, charged: amount, isPaid: isPaying };
  const { client_package_id, client_membership_id } = payer;
  return { ...NOTHING, client_package_id, client_membership_id };
}
