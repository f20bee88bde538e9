import { ServiceConstants } from '@core/constants/catalogue.constants';
import type { ServerRecord } from '@core/data/reply';
import { toBit } from '@core/records/numbers';
import type { UserModel } from '@core/session/user.model';
import type { ServiceType } from '../service-cate.service';

/** The store settings that products, packages and memberships share. */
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

  /** Memberships only: whether the whole term can be paid upfront, and its price (0 if there is none). */
  readonly allow_once_off_purchase?: boolean;
  readonly upFrontPrice?: number;
}

interface Categorised {
  readonly id?: string;
  readonly payment_category_id?: string;
  readonly service_category_id?: string;
}

/** The categories that the editor starts with. A new item gets the category of the open list. */
export function categoriesOf(item: Categorised, openCategory: string | null) {
  const ownCategory = openCategory === ServiceConstants.OTHER_CATEGORY_ID ? '' : openCategory;
  return {
    payment_category_id: item.payment_category_id ?? '',
    service_category_id: (item.id ? item.service_category_id : ownCategory) ?? '',
  };
}

/** Whether the business can sell an item online. PayPal doesn't support memberships. */
export const canSellOnline = (
  { isFreeItem }: Pick<SoldItem, 'allow_purchase' | 'isFreeItem'>,
  type: ServiceType,
  user: UserModel,
): boolean =>
  Boolean(
    user.has_clientpay_no_paypal ||
    (user.has_paypal_clientpay && type !== ServiceConstants.MEMBERSHIP_TYPE) ||
    isFreeItem,
  );

const isLimited = (item: SoldItem) =>
  item.allowDiscount && item.discounts_ids.length > 0 && item.allowLimitDisccountPerClient;

/** Whether the number of uses per client still has to be entered. */
export const isLimitMissing = (item: SoldItem) => isLimited(item) && !item.allow_limit_discount;

/** For merging with a colleague's changes: the names of the shared fields, and which ones belong together. */
export const STORE_FIELD_LABELS = { allow_purchase: 'Online purchasing', discounts_ids: 'Promo codes' };
export const STORE_FIELD_GROUPS = [['discounts_ids', 'allow_limit_discount']];

/** Leaves out deleted promo codes, which don't count as a change by the user. */
export function withKnownCodes(item: ServerRecord, codes: readonly { readonly id?: string }[]): ServerRecord {
  const ids = (item['discounts_ids'] as readonly string[] | null) ?? [];
  const discounts_ids = ids.filter((id) => codes.some((code) => code.id === id));
  return {
    ...item,
    discounts_ids,
    allow_limit_discount: discounts_ids.length && item['allow_limit_discount'],
  };
}

/** The store settings in the format that the server expects. */
export const toSaveSold = (item: SoldItem): ServerRecord => ({
  allow_purchase: toBit(item.allow_purchase),
  discounts_ids: item.allowDiscount ? item.discounts_ids : null,
  allow_limit_discount: isLimited(item) ? item.allow_limit_discount : 0,
});
