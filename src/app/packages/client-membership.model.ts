import { readRecord } from '@core/records/read-record';
import { MembershipModel } from '@app/catalogue/membership.model';
import { badgeStyle } from './service-status';

/** A membership that a client holds. */
export class ClientMembershipModel extends MembershipModel {
  declare readonly id: string;
  declare readonly client_id: string;
  declare readonly client_name?: string;
  declare readonly membership_id: string;
  declare readonly membership_name?: string;
  /** Its name in the catalogue. */
  declare readonly original_name?: string;
  /** How the business names a payment period. */
  declare readonly payment_payment_period_title?: string;
  declare readonly name?: string;
  declare readonly membership_description?: string;
  /** The state. Also "paused" while it runs but a pause is set; `is_paused` says whether it is paused now. */
  declare readonly type: string;
  declare readonly is_paused: boolean;
  declare readonly pause_date_from?: string | null;
  declare readonly pause_date_to?: string | null;
  declare readonly start_date?: string;
  declare readonly end_date?: string | null;
  declare readonly owing: number;
  declare readonly count_sessions_leave: number;
  declare readonly count_classes_leave: number;
  /** "3 left from 10", credits that are carried over included. */
  declare readonly sessions?: string;
  declare readonly classes?: string;
  declare readonly term_count: number;
  declare readonly upfront_paid: boolean;
  /** Linked to payments that the client makes at the business's gateway. */
  declare readonly clientpay_connected: boolean;
  declare readonly clientpay_recurring_payment_id?: string | null;
  declare readonly clientpay_debitsuccess_schedule_id?: string | null;
  /** What it was paid from was removed, and the client has stored something else since. */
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

  get typeStyle(): string {
    return badgeStyle(this.type);
  }
}
