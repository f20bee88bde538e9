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

  /** Memberships only: paying for the whole term at once, and what that comes to. */
  readonly allow_once_off_purchase?: boolean;
  readonly showOnceOffPurchase?: boolean;
  readonly upFrontPrice?: string;
  readonly unlimited_membership?: boolean;
}

const isLimited = (item: SoldItem) =>
  item.allowDiscount && item.discounts_ids.length > 0 && item.allowLimitDisccountPerClient;

/** Whether it is still to be said how often a client may use a code. */
export const isLimitMissing = (item: SoldItem) => isLimited(item) && !item.allow_limit_discount;

/** What the purchasing control has set, as the service takes it. */
export const toSaveSold = (item: SoldItem): ServerRecord => ({
  allow_purchase: toBit(item.allow_purchase),
  discounts_ids: item.allowDiscount ? item.discounts_ids : null,
  allow_limit_discount: isLimited(item) ? item.allow_limit_discount : 0,
});
