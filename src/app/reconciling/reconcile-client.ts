import type { ClientMembershipModel } from '@app/packages/client-membership.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';

/** One client's spot in an event, as the service sends it. */
export interface Spot {
  readonly id: string;
  readonly event_id: string;
  /** Identifies the spot when it is unreconciled. */
  readonly event_client_id: string;
  readonly client_id: string;
  readonly firstlast: string;
  /** Path relative to the service's address. */
  readonly photo_filename?: string | null;
  readonly color?: string | null;
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
  /** Replaces the status text if set. */
  readonly reconcile_header_text?: string | null;
  readonly attendance?: string | null;
  /** Recorded at check-in. */
  readonly checkin_attendance?: string | null;
  /** The client's stored payment method. */
  readonly clientpay_type?: string | null;
  readonly clientpay_text?: string | null;
  readonly clientpay_text_type?: string | null;
  readonly client_payment_types?: Readonly<Record<string, string>> | null;
  readonly client_email?: string | null;
}

/** A client's spot with the trainer's choices in the form. */
export interface ReconcileClient extends Spot {
  readonly client_balance: number;
  readonly in_credit: number;
  readonly booked_paid: boolean;
  readonly is_reconciled: boolean;
  readonly pays_money: boolean;
  /** Amount paid when the client was reconciled. */
  readonly payment_added: number;
  /** The ids of the client's latest payments. */
  readonly payments_seen?: readonly string[];
  readonly packages: readonly ClientPackageModel[];
  readonly memberships: readonly ClientMembershipModel[];
  readonly trainers_enable_reconcile_strict_credits: boolean;
  readonly email_receipt: boolean;

  readonly charged: number | null;
  /** The charge if nothing is deducted. */
  readonly chargedCore: number;
  /** The balance doesn't cover the charge, and the business doesn't allow that. */
  readonly not_enough_credits_strict: boolean;
  readonly use_package: boolean;
  readonly use_membership: boolean;
  /** Booked with a package, so the deduction can't be switched off. */
  readonly booked_package: boolean;
  readonly booked_membership: boolean;

  /** Charge the client even though they didn't attend. */
  readonly isCharged: boolean;
  /** What was deducted before the charge was waived. */
  readonly waived: Pick<ReconcileClient, 'use_package' | 'use_membership'> | null;
  readonly newPayment: boolean;
  /** Pay with the stored payment method. */
  readonly clientpay_enabled: boolean;
  /** Null until the trainer enters it: see `amountPaid`. */
  readonly payment_amount: number | null;
  readonly payment_type: string;
  readonly paymentDate: string;
  readonly payment_category_id_from_teplate: string;
}
