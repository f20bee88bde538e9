import { isUnlimitedCount, toPeriodTitle } from '@core/records/base-model-helpers';
import { RepeatTypes } from '@core/constants/repeat-types';
import { readDecimal } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';
import { badgeStyle } from './service-status';

/** A service that is paid for every period. A count of -1 is unlimited. */
export abstract class MembershipModel {
  static readonly GET_ALL_SERVICES_REQUEST = 'services_memberships';
  static readonly SERVICE_REQUEST = 'service_membership';
  static readonly CLIENT_REQUEST = 'client_memberships';
  static readonly PAYMENT_PERIODS_REQUEST = 'membership_payment_periods';
  static readonly MANAGEMENT_REQUEST = 'membership_management';
  static readonly RECURRING_PERIOD_REQUEST = 'recurring_period';
  static readonly RETRY_CHARGE_REQUEST = 'retry_charge';
  static readonly GENERATE_RECURRING_PERIODS_REQUEST = 'generate_recurring_periods';
  static readonly ASSIGN_CLIENT_REQUEST = 'assign_membership';
  static readonly GET_SCHEDULE_DATA_REQUEST = 'get_membership_schedule_data';
  static readonly GET_SCHEDUE_ITEM_REQUEST = 'get_schedule_items_for_memberships';
  static readonly GET_WARNING_BEFORE_EDIT_REQUEST = 'checking_before_edit_membership';

  static readonly MANAGE_CREDITS_MODE = 'set_credits';
  static readonly MANAGE_RECURRING_AMOUNT_MODE = 'set_recurring_item_amount';
  static readonly MANAGE_DURATION_MODE = 'set_membership_duration';
  static readonly MANAGE_PAYMENT_AMOUNT_MODE = 'update_payment_amount';
  static readonly MANAGE_CANCEL_MODE = 'cancel';
  static readonly MANAGE_START_DATE_MODE = 'set_start_date';
  static readonly MANAGE_PAUSE_MODE = 'pause';
  static readonly MANAGE_RESUME_MODE = 'resume';
  static readonly MANAGE_RECURRING_PAYMENT = 'setup_recurring_payment';
  static readonly MANAGE_DELETE_MODE = 'delete';

  static readonly ACTIVE_TYPE = 'active';
  static readonly PAUSED_TYPE = 'paused';
  static readonly CANCELLED_TYPE = 'cancelled';
  static readonly FINISHED_TYPE = 'finished';
  static readonly ACTIVE_MODE = 'active';
  static readonly HISTORY_MODE = 'history';
  static readonly ALL_MODE = 'all_mode';
  static readonly EVENT_SESSIONS_TYPE = 'sessions';
  static readonly EVENT_CLASSES_TYPE = 'classes';

  declare readonly count_classes: number;
  declare readonly count_sessions: number;
  /** Period codes: how often the credits are given anew. */
  declare readonly count_classes_period?: string;
  declare readonly count_sessions_period?: string;
  /** The period code of the payments. */
  declare readonly term_period?: string;
  /** In periods, of a rollover. */
  declare readonly minimal_term: number;
  /** A rollover: it runs until it is cancelled. */
  declare readonly unlimited_membership: boolean;
  declare readonly payment_amount: number;

  get classUnlimited(): boolean {
    return isUnlimitedCount(this.count_classes);
  }
  get sessionUnlimited(): boolean {
    return isUnlimitedCount(this.count_sessions);
  }
  get classPeriodStr(): string {
    return toPeriodTitle(this.count_classes_period);
  }
  get sessionPeriodStr(): string {
    return toPeriodTitle(this.count_sessions_period);
  }
  get termPeriodStr(): string {
    return toPeriodTitle(this.term_period);
  }
  get isFreeItem(): boolean {
    return !this.payment_amount;
  }
}

/** A membership of the catalogue. */
export class ServiceMembershipModel extends MembershipModel {
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly membership_description?: string;
  declare readonly service_category_id?: string;
  declare readonly payment_category_id?: string;
  /** The service's own words for the duration, which may be marked up. */
  declare readonly duration_f?: string;
  declare readonly term_count?: number;
  declare readonly allow_purchase: boolean;
  declare readonly allow_once_off_purchase: boolean;
  declare readonly active_clients: number;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  /** Unused credits are carried over, for so many periods when they expire. */
  declare readonly is_accumulate_membership: boolean;
  declare readonly is_accumulate_membership_has_expire: boolean;
  declare readonly accumulate_membership_expire_periods: number;
  declare readonly order: number;
  declare readonly website_route_store?: string;

  /** The switches of the editor. They begin as the record says. */
  declare readonly allowDiscount: boolean;
  declare readonly allowLimitDisccountPerClient: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: [
        'unlimited_membership',
        'allow_purchase',
        'allow_once_off_purchase',
        'is_accumulate_membership',
        'is_accumulate_membership_has_expire',
      ],
      wholes: [
        'count_classes',
        'count_sessions',
        'active_clients',
        'allow_limit_discount',
        'accumulate_membership_expire_periods',
        'order',
      ],
      decimals: ['payment_amount', 'minimal_term'],
      jsonLists: ['discounts_ids'],
    });
    const { allowDiscount, allowLimitDisccountPerClient, term_count } =
      data as Partial<ServiceMembershipModel>;
    this.order ||= 1;
    this.term_count = this.duration_f === undefined ? term_count : termCountOf(this.durationStr);
    this.allowDiscount = allowDiscount ?? this.discounts_ids.length > 0;
    this.allowLimitDisccountPerClient = allowLimitDisccountPerClient ?? this.allow_limit_discount > 0;
  }

  get durationStr(): string {
    return (this.duration_f ?? '').replace(/<[^>]*>/g, '');
  }

  /** What the whole term costs who pays it at once; 0 for a rollover, which has no end. */
  get upFrontPrice(): number {
    return this.unlimited_membership ? 0 : (this.term_count ?? 0) * this.payment_amount;
  }
}

/** The 12 of "12 Months". Texts without a period or a number have none. */
function termCountOf(duration: string): number | undefined {
  const text = duration.toLowerCase();
  if (!Object.values(RepeatTypes.REPEAT_TITLES).some((title) => text.includes(title))) return undefined;
  const count = readDecimal(text);
  return Number.isNaN(count) ? undefined : count;
}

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
  declare readonly subscription_discount: number;
  declare readonly period_title?: string;
  declare readonly duration?: string;
  declare readonly created_date?: string;
  declare readonly updated_date?: string;
  declare readonly date_added?: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['unlimited_membership', 'is_paused', 'upfront_paid', 'clientpay_connected'],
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
  /** The fee was set since the periods were read. */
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
  /** Its charge has been paid, or is being paid. */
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

/** One period for which a membership gives credits. */
export class MembershipRenewPeriodModel {
  declare readonly renew_period_from: string;
  /** The last day of it. */
  declare readonly renew_period_to: string;
  declare readonly is_unlimited: boolean;
  declare readonly left_credits: number;
  declare readonly available_credits: number;
  /** Markup: what has used credits. */
  declare readonly used_events_f?: string;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_unlimited'], wholes: ['left_credits', 'available_credits'] });
  }
}
