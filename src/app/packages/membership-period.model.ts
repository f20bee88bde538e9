import { readRecord } from '@core/records/read-record';

/** One payment period of a client's membership. */
export class MembershipPeriodModel {
  static readonly FAILED_LABEL = 'Failed';
  static readonly PAID_LABEL = 'Paid';
  static readonly PENDING_LABEL = 'Pending';
  static readonly COMPLETED_LABEL = 'Completed';

  declare readonly id: string;
  declare readonly period_start: string;
  declare readonly period_end: string;
  declare readonly amount: number;
  declare readonly payment_amount: number;
  declare readonly susp_fee: number;
  /** Whether a fee was added since the periods were loaded. */
  declare readonly isEnableSuspFee?: boolean;
  declare readonly failed: boolean;
  declare readonly paid: boolean;
  declare readonly pending: boolean;
  declare readonly completed: boolean;
  declare readonly deleted: boolean;
  declare readonly skip_credits: boolean;
  declare readonly skip_charge: boolean;
  declare readonly is_paused_period: boolean;
  declare readonly is_skipped_period: boolean;
  /** Whether a new price applies to it. It doesn't if the period has begun, or its amount was set by hand. */
  declare readonly can_be_repriced: boolean;
  /** Whether its charge has been paid, or the payment is pending. */
  declare readonly recurring_item_paid: boolean;
  declare readonly membership_is_not_editable: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, {
      flags: [
        'failed',
        'paid',
        'pending',
        'completed',
        'deleted',
        'skip_credits',
        'skip_charge',
        'is_paused_period',
        'is_skipped_period',
        'can_be_repriced',
        'recurring_item_paid',
        'membership_is_not_editable',
      ],
      decimals: ['amount', 'payment_amount', 'susp_fee'],
    });
  }

  get label(): string {
    if (this.failed) return MembershipPeriodModel.FAILED_LABEL;
    if (this.paid) return MembershipPeriodModel.PAID_LABEL;
    if (this.pending) return MembershipPeriodModel.PENDING_LABEL;
    return this.completed ? MembershipPeriodModel.COMPLETED_LABEL : '';
  }
}

/** A period for which a membership gives credits. */
export class MembershipRenewPeriodModel {
  declare readonly renew_period_from: string;
  /** The last day of the period. */
  declare readonly renew_period_to: string;
  declare readonly is_unlimited: boolean;
  declare readonly left_credits: number;
  declare readonly available_credits: number;
  /** Markup with the events that used credits. */
  declare readonly used_events_f?: string;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_unlimited'], wholes: ['left_credits', 'available_credits'] });
  }
}
