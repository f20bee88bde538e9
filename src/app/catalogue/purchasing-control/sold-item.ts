import { ServiceConstants } from '@core/constants/catalogue.constants';
import type { ServerRecord } from '@core/data/reply';
import { toBit } from '@core/records/numbers';

/** What the online store needs to know of a product, package or membership. */
export interface SoldItem {
  readonly id?: string;
  readonly allow_purchase: boolean;
  readonly isFreeItem?: boolean;
  /** The item's public address in the store. */
  readonly website_route_store?: string;

  readonly allowDiscount: boolean;
  readonly disableAllowDisccount?: boolean;
  readonly discounts_ids: readonly string[];
  readonly allowLimitDisccountPerClient: boolean;
  readonly allow_limit_discount: number;

  /** Memberships only: paying for the whole term at once, and what that comes to; 0 when there is no such price. */
  readonly allow_once_off_purchase?: boolean;
  readonly upFrontPrice?: number;
}

interface Categorised {
  readonly id?: string;
  readonly payment_category_id?: string;
  readonly service_category_id?: string;
}

/** Where an item belongs as its editor begins with it: a new one in the category whose list is open. */
export function categoriesOf(item: Categorised, openCategory: string | null) {
  const ownCategory = openCategory === ServiceConstants.OTHER_CATEGORY_ID ? '' : openCategory;
  return {
    payment_category_id: item.payment_category_id ?? '',
    service_category_id: (item.id ? item.service_category_id : ownCategory) ?? '',
  };
}

const isLimited = (item: SoldItem) =>
  item.allowDiscount && item.discounts_ids.length > 0 && item.allowLimitDisccountPerClient;

/** Whether it is still to be said how often a client may use a code. */
export const isLimitMissing = (item: SoldItem) => isLimited(item) && !item.allow_limit_discount;

/** For saving what others may change too: the names of fields that all kinds have, and which belong together. */
export const SOLD_NAMES = { allow_purchase: 'Online purchasing', discounts_ids: 'Promo codes' };
export const SOLD_TOGETHER = [['discounts_ids', 'allow_limit_discount']];

/** What counts as a change of what would be saved. Codes that are removed go by themselves. */
export function withKnownCodes(item: ServerRecord, codes: readonly { readonly id?: string }[]): ServerRecord {
  const ids = (item['discounts_ids'] as readonly string[] | null) ?? [];
  const discounts_ids = ids.filter((id) => codes.some((code) => code.id === id));
  return {
    ...item,
    discounts_ids,
    allow_limit_discount: discounts_ids.length && item['allow_limit_discount'],
  };
}

/** What the purchasing control has set, as the service takes it. */
export const toSaveSold = (item: SoldItem): ServerRecord => ({
  allow_purchase: toBit(item.allow_purchase),
  discounts_ids: item.allowDiscount ? item.discounts_ids : null,
  allow_limit_discount: isLimited(item) ? item.allow_limit_discount : 0,
});
