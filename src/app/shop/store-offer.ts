import { produce } from 'immer';
import type { StoreSettings } from './shop.state';
import type { StoreItem } from './store-item.model';

/** The item as it is sold now, with what the client has chosen on its page, as far as that is still offered. */
export function withChoices(
  fresh: StoreItem,
  { promoCode, ...known }: StoreItem,
  { membership_enforce_start_date: enforced }: StoreSettings,
): StoreItem {
  return produce(fresh, (draft) => {
    // Where no code is taken any more there is no field either in which to clear it.
    if (fresh.has_discounts) Object.assign(draft, { promoCode });
    if (fresh.type !== 'membership' || known.type !== 'membership') return;
    const isUpfront = known.membership_once_off_purchase && fresh.membership_full_cost > 0;
    Object.assign(draft, {
      membership_once_off_purchase: isUpfront,
      ...(!enforced && { startDate: known.startDate }),
    });
  });
}

/** What a client reads on an item's page, and agrees to. A discount counts on its own. */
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

/** Whether it is what the client has seen: a code that was typed since may make it cheaper, and nothing else may differ. */
export function isAsSeen(fresh: StoreItem, seen: StoreItem): boolean {
  const [one, other] = [fresh, seen] as unknown as readonly Readonly<Record<string, unknown>>[];
  return (
    TERMS.every((name) => one?.[name] === other?.[name]) &&
    (seen.discount === undefined || seen.discount === fresh.discount)
  );
}
