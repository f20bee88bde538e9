import { readRecord } from '@core/records/read-record';
import { MembershipModel } from '@app/catalogue/membership.model';
import { badgeStyle } from './service-status';

export class ClientMembershipModel extends MembershipModel {
  declare readonly id: string;
  declare readonly client_id: string;
  declare readonly client_name?: string;
  declare readonly membership_id: string;
  declare readonly membership_name?: string;
  /** The name in the catalogue. */
  declare readonly original_name?: string;
  /** The name of a payment period, e.g. "week". */
  declare readonly payment_payment_period_title?: string;
  declare readonly name?: string;
  declare readonly membership_description?: string;
  /**
   * The status. It is "paused" even if a pause is only scheduled: `is_paused` says whether it is paused now.
   */
  declare readonly type: string;
  declare readonly is_paused: boolean;
  declare readonly pause_date_from?: string | null;
  declare readonly pause_date_to?: string | null;
  declare readonly start_date?: string;
  declare readonly end_date?: string | null;
  declare readonly owing: number;
  declare readonly count_sessions_leave: number;
  declare readonly count_classes_leave: number;
  /** "3 left from 10", including credits that were carried over. */
  declare readonly sessions?: string;
  declare readonly classes?: string;
  /** If the number of credits was reduced: the day from which `count_sessions` or `count_classes` applies. */
  declare readonly fewer_sessions_from?: string | null;
  declare readonly fewer_classes_from?: string | null;
  declare readonly term_count: number;
  declare readonly upfront_paid: boolean;
  /** Whether it is linked to payments at the business's payment provider. */
  declare readonly clientpay_connected: boolean;
  declare readonly clientpay_recurring_payment_id?: string | null;
  declare readonly clientpay_debitsuccess_schedule_id?: string | null;
  /** Whether automatic payments can be set up again, as the client has replaced the payment method. */
  declare readonly can_collect_again: boolean;
  declare readonly subscription_discount: number;
  declare readonly period_title?: string;
  declare readonly duration?: string;
  declare readonly created_date?: string;
  declare readonly updated_date?: string;
  declare readonly date_added?: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: [
        'unlimited_membership',
        'is_paused',
        'upfront_paid',
        'clientpay_connected',
        'can_collect_again',
      ],
      wholes: ['count_classes', 'count_sessions'],
      decimals: [
        'minimal_term',
        'payment_amount',
        'owing',
        'count_sessions_leave',
        'count_classes_leave',
        'term_count',
        'subscription_discount',
      ],
    });
    const isPauseSet =
      this.type === MembershipModel.ACTIVE_TYPE && Boolean(this.pause_date_from && this.pause_date_to);
    if (this.is_paused || isPauseSet) this.type = MembershipModel.PAUSED_TYPE;
  }

  /** Whether the payment provider collects its payments. */
  get hasLinkedPayments(): boolean {
    return Boolean(this.clientpay_recurring_payment_id || this.clientpay_debitsuccess_schedule_id);
  }

  get typeStyle(): string {
    return badgeStyle(this.type);
  }
}
