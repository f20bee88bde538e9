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

/** Something that clients can buy by themselves. */
export abstract class StoreItemModel {
  static readonly GET_DATA_REQUEST = 'client_store_data';
  static readonly CHECK_PROMOCODE_REQUEST = 'client_check_store_promocode';
  static readonly CHECK_DUPLICATE_ITEM_REQUEST = 'client_store_check_buy_duplicates';
  static readonly BUY_ITEM_REQUEST = 'client_store_buy_item';

  declare readonly type: ServiceType;
  declare readonly id: string;
  declare readonly name: string;
  /** The business's own markup. */
  declare readonly description?: string;
  declare readonly price: number;
  /** What is to be paid: the price, less what a promo code takes off. */
  declare readonly total: number;
  declare readonly order: number;
  declare readonly payment_category_id?: string;
  /** Empty for what has no category. */
  declare readonly service_category_id?: string;
  declare readonly service_category_name?: string;
  declare readonly has_discounts: boolean;
  /** Names the price and the terms as they were read. Who buys hands it back, so that others are never charged unseen. */
  declare readonly terms_key?: string;

  /** Set by `withDiscount`. */
  declare readonly promoCode?: string;
  declare readonly discountId?: string;
  declare readonly discountStr?: string;
  /** Per cent. */
  declare readonly discount?: number;
  /** The amount that it takes off. */
  declare readonly discountPrice?: number;

  get isFullDiscount(): boolean {
    return this.discount === 100;
  }

  constructor(data: object) {
    readRecord<StoreItemModel>(this, data, { flags: ['has_discounts'], wholes: ['order'] });
    const { name, price, total } = data as Readonly<Record<string, unknown>>;
    this.name = String(name ?? '').replace(/<[^>]*>/g, '');
    this.price = readNumber(price) || 0;
    this.total = readNumber(total) || this.price;
  }
}

/** The words for a count of credits: "8", or "8 per month". */
function countTitle(count: number, period?: string): string {
  if (isUnlimited(count)) return EventConstants.UNLIMITED_TITLE;
  const title = count > 0 && RepeatTypes.titleOf(period);
  return `${count || 0}${title ? ` per ${title}` : ''}`;
}

export class StorePackageModel extends StoreItemModel {
  declare readonly type: 'package';
  /** -1 is unlimited. */
  declare readonly count_classes: number;
  declare readonly count_sessions: number;
  declare readonly package_term_count: number;
  /** As the service words it; empty for a package without an end. */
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
  /** In which time the credits are for, also of `RepeatTypes`. */
  declare readonly count_sessions_period?: string;
  declare readonly count_classes_period?: string;
  declare readonly price_title?: string;
  declare readonly minimal_term?: number | null;
  /** What the whole term costs who pays it at once; 0 when that isn't offered. */
  declare readonly membership_full_cost: number;
  /** The same, less what a promo code takes off. */
  declare readonly totalFullCost: number;
  declare readonly discountFullCost?: number;
  /** The client pays the whole term at once. */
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
  /** A rollover: it runs until it is cancelled. */
  get unlimited_membership(): boolean {
    return this.duration?.includes('rollover') ?? false;
  }
  get termPeriodStr(): string {
    return toPeriodTitle(this.payment_period);
  }
  /** The 12 of "12 Months"; nothing for a text that names no period. */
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

/** What the service says of a promo code that is right. */
export interface PromoAnswer {
  readonly discount_id?: string;
  readonly discount?: number | string;
  /** What it takes off, in words. */
  readonly success?: string;
}

/** The item with the code's discount taken off. */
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
