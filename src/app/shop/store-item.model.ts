import { produce } from 'immer';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import { toPeriodTitle } from '@core/records/period-title';
import { readNumber } from '@core/records/money';
import { isUnlimited, readDecimal } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import { EventConstants } from '@app/events/event.constants';
import { discounted } from './store-discount';

/** An item that clients can buy online. */
export abstract class StoreItemModel {
  static readonly GET_DATA_REQUEST = 'client_store_data';
  static readonly CHECK_PROMOCODE_REQUEST = 'client_check_store_promocode';
  static readonly CHECK_DUPLICATE_ITEM_REQUEST = 'client_store_check_buy_duplicates';
  static readonly BUY_ITEM_REQUEST = 'client_store_buy_item';

  declare readonly type: ServiceType;
  declare readonly id: string;
  declare readonly name: string;
  /** Markup written by the business. */
  declare readonly description?: string;
  declare readonly price: number;
  /** The price minus any discount. */
  declare readonly total: number;
  declare readonly order: number;
  declare readonly payment_category_id?: string;
  /** Empty if the item has no category. */
  declare readonly service_category_id?: string;
  declare readonly service_category_name?: string;
  declare readonly has_discounts: boolean;
  /** Identifies the price and terms. Send it back when buying, so that the client is never charged for changed terms. */
  declare readonly terms_key?: string;

  /** Set by `withDiscount`. */
  declare readonly promoCode?: string;
  declare readonly discountId?: string;
  declare readonly discountStr?: string;
  /** In percent. */
  declare readonly discount?: number;
  /** The amount deducted. */
  declare readonly discountPrice?: number;

  get isFullDiscount(): boolean {
    return this.discount === 100;
  }

  constructor(data: object) {
    readRecord<StoreItemModel>(this, data, { flags: ['has_discounts'], wholes: ['order'] });
    const { name, price, total } = data as Readonly<Record<string, unknown>>;
    this.name = String(name ?? '').replace(/<\/?[a-z][^<>]*>/gi, '');
    this.price = readNumber(price) || 0;
    this.total = readNumber(total) || this.price;
  }
}

/** "8", or "8 per month". */
function countTitle(count: number, period?: string): string {
  if (isUnlimited(count)) return EventConstants.UNLIMITED_TITLE;
  const title = count > 0 && RepeatTypes.titleOf(period);
  return `${count || 0}${title ? ` per ${title}` : ''}`;
}

export class StorePackageModel extends StoreItemModel {
  declare readonly type: 'package';
  /** -1 means unlimited. */
  declare readonly count_classes: number;
  declare readonly count_sessions: number;
  declare readonly package_term_count: number;
  /** "17 March, 2026", or empty if the package doesn't expire. */
  declare readonly expiry_date?: string;

  constructor(data: object = {}) {
    super(data);
    readRecord<StorePackageModel>(this, this, {
      wholes: ['count_classes', 'count_sessions', 'package_term_count'],
    });
    this.type = ServiceConstants.PACKAGE_TYPE;
  }

  get sessionTitle(): string {
    return countTitle(this.count_sessions);
  }
  get classTitle(): string {
    return countTitle(this.count_classes);
  }
}

export class StoreMembershipModel extends StoreItemModel {
  declare readonly type: 'membership';
  declare readonly count_classes: number;
  declare readonly count_sessions: number;
  /** "12 Weeks", "Weekly rollover" */
  declare readonly duration?: string;
  declare readonly duration_f?: string;
  /** One of `RepeatTypes`. */
  declare readonly payment_period?: string;
  declare readonly payment_period_title?: string;
  /** The period for which the credits are given, one of `RepeatTypes`. */
  declare readonly count_sessions_period?: string;
  declare readonly count_classes_period?: string;
  declare readonly price_title?: string;
  declare readonly minimal_term?: number | null;
  /** The price of the whole term paid upfront, or 0 if that isn't offered. */
  declare readonly membership_full_cost: number;
  /** The upfront price minus any discount. */
  declare readonly totalFullCost: number;
  declare readonly discountFullCost?: number;
  /** Whether the client pays the whole term upfront. */
  declare readonly membership_once_off_purchase: boolean;
  /** "yyyy-MM-dd" */
  declare readonly startDate?: string;

  constructor(data: object = {}) {
    super(data);
    readRecord<StoreMembershipModel>(this, this, {
      flags: ['membership_once_off_purchase'],
      wholes: ['count_classes', 'count_sessions'],
    });
    this.type = ServiceConstants.MEMBERSHIP_TYPE;
    this.membership_full_cost = readNumber(this.membership_full_cost) || 0;
    this.totalFullCost = readNumber(this.totalFullCost) || this.membership_full_cost;
  }

  get sessionTitle(): string {
    return countTitle(this.count_sessions, this.count_sessions_period);
  }
  get classTitle(): string {
    return countTitle(this.count_classes, this.count_classes_period);
  }
  /** Whether the membership renews until it is cancelled. */
  get unlimited_membership(): boolean {
    return this.duration?.includes('rollover') ?? false;
  }
  get termPeriodStr(): string {
    return toPeriodTitle(this.payment_period);
  }
  /** 12 for "12 Months". Undefined if the text contains no period. */
  get term_count(): number | undefined {
    const text = (this.duration_f ?? '').replace(/<[^>]*>/g, '').toLowerCase();
    const isTerm = Object.values(RepeatTypes.REPEAT_TITLES).some((title) => text.includes(title));
    return (isTerm && readDecimal(text)) || undefined;
  }
}

export class StoreProductModel extends StoreItemModel {
  declare readonly type: 'product';
  declare readonly photo: string;

  constructor(data: object = {}) {
    super(data);
    readRecord<StoreProductModel>(this, this, { photos: ['photo'] });
    this.type = ServiceConstants.PRODUCT_TYPE;
  }
}

export type StoreItem = StoreProductModel | StorePackageModel | StoreMembershipModel;

/** The service's reply to a valid discount code. */
export interface PromoAnswer {
  readonly discount_id?: string;
  readonly discount?: number | string;
  /** "Discount 20%" */
  readonly success?: string;
}

export const withDiscount = <T extends StoreItemModel>(
  item: T,
  promoCode: string,
  answer: PromoAnswer,
): T => {
  const discount = readDecimal(answer.discount);
  return produce(item, (draft) => {
    Object.assign(draft, discounted(item, discount), {
      promoCode,
      discount,
      discountId: answer.discount_id,
      discountStr: answer.success,
    });
  });
};
