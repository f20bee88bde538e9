import { RepeatTypes } from '@core/constants/repeat-types';
import { isUnlimitedCount } from '@core/records/base-model-helpers';
import { toPeriodTitle } from '@core/records/period-title';
import { readDecimal } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';

/** A service with recurring payments. A count of -1 means unlimited. */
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
  /** Period codes: how often new credits are given. */
  declare readonly count_classes_period?: string;
  declare readonly count_sessions_period?: string;
  /** The period code of the payments. */
  declare readonly term_period?: string;
  /** The minimum number of periods for a rollover membership. */
  declare readonly minimal_term: number;
  /** Whether this is a rollover membership, which runs until it is cancelled. */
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

/** A membership in the catalogue. */
export class ServiceMembershipModel extends MembershipModel {
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly membership_description?: string;
  declare readonly service_category_id?: string;
  declare readonly payment_category_id?: string;
  /** The duration as text from the service, which may contain markup. */
  declare readonly duration_f?: string;
  declare readonly term_count?: number;
  declare readonly allow_purchase: boolean;
  declare readonly allow_once_off_purchase: boolean;
  declare readonly active_clients: number;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  /** Whether unused credits are carried over, and for how many periods if they expire. */
  declare readonly is_accumulate_membership: boolean;
  declare readonly is_accumulate_membership_has_expire: boolean;
  declare readonly accumulate_membership_expire_periods: number;
  declare readonly order: number;
  declare readonly website_route_store?: string;

  /** Switches of the editor. Their initial values are derived from the record. */
  declare readonly allowDiscount: boolean;
  declare readonly allowLimitDisccountPerClient: boolean;
  declare readonly isFree: boolean;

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
    const { allowDiscount, allowLimitDisccountPerClient, isFree, term_count } =
      data as Partial<ServiceMembershipModel>;
    this.order ||= 1;
    this.term_count = this.duration_f === undefined ? term_count : termCountOf(this.durationStr);
    this.allowDiscount = allowDiscount ?? this.discounts_ids.length > 0;
    this.allowLimitDisccountPerClient = allowLimitDisccountPerClient ?? this.allow_limit_discount > 0;
    this.isFree = isFree ?? Boolean(this.id && !this.payment_amount);
  }

  get durationStr(): string {
    return (this.duration_f ?? '').replace(/<[^>]*>/g, '');
  }

  /** The price of paying the whole term upfront; 0 for a rollover, which has no end. */
  get upFrontPrice(): number {
    return this.unlimited_membership ? 0 : (this.term_count ?? 0) * this.payment_amount;
  }
}

/** Returns the 12 of "12 Months", or undefined if the text has no period or number. */
function termCountOf(duration: string): number | undefined {
  const text = duration.toLowerCase();
  if (!Object.values(RepeatTypes.REPEAT_TITLES).some((title) => text.includes(title))) return undefined;
  const count = readDecimal(text);
  return Number.isNaN(count) ? undefined : count;
}
