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
