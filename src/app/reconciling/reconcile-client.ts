import type { ClientMembershipModel } from '@app/packages/client-membership.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';

/** What the service knows of one client's spot in an event that is to be reconciled. */
export interface Spot {
  readonly id: string;
  readonly event_id: string;
  /** The one that undoing names. */
  readonly event_client_id: string;
  readonly client_id: string;
  readonly firstlast: string;
  /** Relative to the service's address. */
  readonly photo_filename?: string | null;
  readonly color?: string | null;
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
  /** Stands instead of the line of state. */
  readonly reconcile_header_text?: string | null;
  readonly attendance?: string | null;
  /** What was seen at the door. */
  readonly checkin_attendance?: string | null;
  /** What the client has stored to pay with. */
  readonly clientpay_type?: string | null;
  readonly clientpay_text?: string | null;
  readonly clientpay_text_type?: string | null;
  readonly client_payment_types?: Readonly<Record<string, string>> | null;
  readonly client_email?: string | null;
}

/** A client's spot, and what is decided about it. */
export interface ReconcileClient extends Spot {
  readonly client_balance: number;
  readonly in_credit: number;
  readonly booked_paid: boolean;
  readonly is_reconciled: boolean;
  /** What was paid as the client was reconciled. */
  readonly payment_added: number;
  readonly packages: readonly ClientPackageModel[];
  readonly memberships: readonly ClientMembershipModel[];
  readonly trainers_enable_reconcile_strict_credits: boolean;
  readonly email_receipt: boolean;

  readonly charged: number | null;
  /** What is charged when nothing is deducted. */
  readonly chargedCore: number;
  /** The balance doesn't cover the charge, and the business insists. */
  readonly not_enough_credits_strict: boolean;
  readonly use_package: boolean;
  readonly use_membership: boolean;
  /** The client has booked with it, so that it stands fast. */
  readonly booked_package: boolean;
  readonly booked_membership: boolean;

  /** Still charge who didn't come. */
  readonly isCharged: boolean;
  readonly newPayment: boolean;
  /** By what the client has stored. */
  readonly clientpay_enabled: boolean;
  readonly payment_amount: number | null;
  readonly payment_type: string;
  readonly paymentDate: string;
  readonly payment_category_id_from_teplate: string;
}
