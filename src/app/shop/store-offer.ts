import { produce } from 'immer';
import type { StoreSettings } from './shop.state';
import type { StoreItem } from './store-item.model';

/** Applies the client's choices to the latest version of an item, unless they are no longer offered. */
export function withChoices(
  fresh: StoreItem,
  { promoCode, ...previous }: StoreItem,
  { membership_enforce_start_date: enforced }: StoreSettings,
): StoreItem {
  return produce(fresh, (draft) => {
    // If the item no longer accepts codes, there is no field in which to clear one.
    if (fresh.has_discounts) Object.assign(draft, { promoCode });
    if (fresh.type !== 'membership' || previous.type !== 'membership') return;
    const isUpfront = previous.membership_once_off_purchase && fresh.membership_full_cost > 0;
    Object.assign(draft, {
      membership_once_off_purchase: isUpfront,
      ...(!enforced && { startDate: previous.startDate }),
    });
  });
}

/** The terms the client agrees to when buying an item. Discounts are compared separately. */
const TERMS = [
  'terms_key',
  'price',
  'expiry_date',
  'count_sessions',
  'count_classes',
  'duration',
  'payment_period',
  'membership_full_cost',
  'membership_once_off_purchase',
  'startDate',
];

/** Whether the terms are those the client has seen. Only a newly entered discount code may change the price. */
export function isUnchanged(fresh: StoreItem, seen: StoreItem): boolean {
  const [a, b] = [fresh, seen] as unknown as readonly Readonly<Record<string, unknown>>[];
  return (
    TERMS.every((name) => a?.[name] === b?.[name]) &&
    (seen.discount === undefined || seen.discount === fresh.discount)
  );
}
