/*
 * Turns package records into objects with typed values, plus derived ones for display and for the
 * editor. The abstract base holds the names of requests, modes and types along with the checks for
 * unlimited credits. The catalogue class has readRecord convert the raw fields first and then
 * derives the editor's switches from the converted values, so the two steps can't be swapped.
 */
import { isUnlimitedCount } from '@core/records/base-model-helpers';
import { toPeriodTitle } from '@core/records/period-title';
import { lengthText } from '@core/records/texts';
import { readRecord } from '@core/records/read-record';
import { EventConstants } from '@app/events/event.constants';

/** A bundle of session and class credits. A count of -1 means unlimited. */
export abstract class PackageModel {
  static readonly GET_ALL_SERVICES_REQUEST = 'services_packages';
  static readonly SERVICE_REQUEST = 'service_package';
  static readonly CLIENT_REQUEST = 'client_packages';
  static readonly MANAGEMENT_REQUEST = 'package_management';
  static readonly ASSIGN_CLIENT_REQUEST = 'assign_package';
  static readonly UPDATE_CLIENT_REQUEST = 'update_client_package';
  static readonly GET_SCHEDULE_DATA_REQUEST = 'get_package_schedule_data';

  static readonly MANAGE_EXPIRY_DATE_MODE = 'set_expiry_date';
  static readonly MANAGE_AUTO_RENEW_MODE = 'renew';
  static readonly MANAGE_CANCEL_MODE = 'cancel';
  static readonly MANAGE_DELETE_MODE = 'delete';
  static readonly MANAGE_RESTORE_MODE = 'restore';
  static readonly MANAGE_CREDIT_MODE = 'update_credits_count';

  static readonly EVENT_SESSIONS_TYPE = 'sessions';
  static readonly EVENT_CLASSES_TYPE = 'classes';
  static readonly ACTIVE_TYPE = 'active';
  static readonly PAUSED_TYPE = 'paused';
  static readonly CANCELLED_TYPE = 'cancelled';
  static readonly FINISHED_TYPE = 'finished';
  static readonly ACTIVE_MODE = 'active';
  static readonly HISTORY_MODE = 'history';
  static readonly ALL_MODE = 'all_mode';
  static readonly UNKNOW_CREDIT = '0 left from 0';

  /**
   * With declare, these lines give only the type and create no property. The values are set by
   * readRecord in the subclass.
   */
  declare readonly count_classes: number;
  declare readonly count_sessions: number;

  get classUnlimited(): boolean {
    return isUnlimitedCount(this.count_classes);
  }
  get sessionUnlimited(): boolean {
    return isUnlimitedCount(this.count_sessions);
  }
}

/** A package in the catalogue. */
export class ServicePackageModel extends PackageModel {
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly package_description?: string;
  declare readonly service_category_id?: string;
  declare readonly payment_category_id?: string;
  declare readonly total_cost: number;
  declare readonly package_term_count: number;
  /** Only used if the count isn't 0. */
  declare readonly package_term_period?: string;
  declare readonly allow_purchase: boolean;
  declare readonly active_clients: number;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  declare readonly order: number;
  declare readonly website_route_store?: string;
  /** Whether the client's payment method is charged as soon as the package is sold. */
  declare readonly collect_pay_now_for_package?: boolean | number;

  /** Switches of the editor. Their initial values are derived from the record. */
  declare readonly allowDiscount: boolean;
  declare readonly allowLimitDisccountPerClient: boolean;
  declare readonly isFree: boolean;
  declare readonly hasTerm: boolean;

  /**
   * Without data this makes an empty package, as for a new one.
   */
  constructor(data: object = {}) {
    super();
    // Must run before the lines below, which rely on discounts_ids being a list and on the counts
    // being numbers.
    readRecord(this, data, {
      flags: ['allow_purchase'],
      wholes: [
        'count_classes',
        'count_sessions',
        'package_term_count',
        'active_clients',
        'allow_limit_discount',
        'order',
      ],
      decimals: ['total_cost'],
      jsonLists: ['discounts_ids'],
    });
    // Switches already present in the data win over the derived ones. Even false is kept, because
    // ?? falls back only on null and undefined.
    const { allowDiscount, allowLimitDisccountPerClient, isFree, hasTerm } =
      data as Partial<ServicePackageModel>;
    // An order of 0 becomes 1.
    this.order ||= 1;
    this.allowDiscount = allowDiscount ?? this.discounts_ids.length > 0;
    this.allowLimitDisccountPerClient = allowLimitDisccountPerClient ?? this.allow_limit_discount > 0;
    // A package without an id isn't marked as free just because no price has been entered. With a
    // total_cost of 0, one with the id "7" gives true and one without an id gives false.
    this.isFree = isFree ?? Boolean(this.id && !this.total_cost);
    // A count of 3 switches the term on, 0 switches it off.
    this.hasTerm = hasTerm ?? this.package_term_count > 0;
  }

  /**
   * Looks at the price alone, unlike isFree: a package without an id and with a cost of 0 is free
   * here.
   */
  get isFreeItem(): boolean {
    return !this.total_cost;
  }

  /**
   * Needs both a period and a count other than 0. With a count of 0 the result is the unlimited
   * title, even if a period is set.
   */
  get durationStr(): string {
    const { package_term_period: period, package_term_count: count } = this;
    return period && count ? lengthText(count, toPeriodTitle(period)) : EventConstants.UNLIMITED_TITLE;
  }
}
