import type { ServerRecord } from '@core/data/reply';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { markup } from '@core/records/markup';
import { roundMoney } from '@core/records/money';
import { daysLater } from '@core/records/periods';
import { addDays } from '@core/records/plain-days';
import { counted } from '@core/records/texts';
import type { BuyItem } from '@app/gateways/client-pay';
import type { StoreItem, StoreMembershipModel } from '../store-item.model';

/** The last day of a membership; nothing for one that runs on, or whose term can't be read. */
export function lastDayOf(membership: StoreMembershipModel): string | undefined {
  const { startDate, payment_period, unlimited_membership, term_count } = membership;
  if (!startDate || unlimited_membership || !term_count || !Number(payment_period)) return undefined;
  return addDays(daysLater(startDate, String(payment_period), term_count), -1);
}

/** What somebody pays at once for the whole term of a membership; nothing when they pay by the period. */
const upfrontOf = (item: StoreItem): number | undefined =>
  item.type === 'membership' && item.membership_once_off_purchase ? item.totalFullCost : undefined;

/** What the client is asked before paying: for what, how much, and when. */
export function questionAbout(item: StoreItem, priceOf: (amount: number) => string): string {
  const upfront = upfrontOf(item);
  const isByPeriod = item.type === 'membership' && upfront === undefined;
  const per = isByPeriod && item.termPeriodStr ? ` per ${item.termPeriodStr.toLowerCase()}` : '';
  const what =
    upfront === undefined
      ? `${item.type} for ${priceOf(item.total)}${per}`
      : `membership with upfront payment ${priceOf(upfront)}`;
  const discount = item.discount ? markup` (${item.discountStr})` : '';
  const isLater = isByPeriod && toDay(item.startDate) !== toDay(now());
  const when = isLater ? '' : `<br/>The ${isByPeriod ? 'first ' : ''}payment will be processed immediately.`;
  const bound = isByPeriod ? boundTo(item, priceOf) : '';
  return `Are you sure you want to purchase this ${what}${discount}?${bound && `<br/>${bound}`}${when}`;
}

/** For how long a membership is paid, and what that comes to. */
function boundTo(
  { unlimited_membership, minimal_term, term_count, total }: StoreMembershipModel,
  priceOf: (amount: number) => string,
): string {
  if (unlimited_membership) {
    const least = Number(minimal_term);
    const earliest = least > 0 ? `, after ${counted(least, 'payment')} at the earliest` : '';
    return `You will pay this until the membership is cancelled${earliest}.`;
  }
  return term_count && term_count > 1
    ? `You will pay this ${term_count} times, ${priceOf(roundMoney(total * term_count))} in all.`
    : '';
}

/** A client's yes to buying something. */
export interface Yes {
  /** It is bought once by this name, however often it is sent. */
  readonly purchase_key: string;
  /** Whether they had one already, if that was asked. */
  readonly has_duplicate?: 0 | 1;
  /** When they had got the latest of it: nobody buys another one without knowing of that. */
  readonly latest?: string;
}

/** What the service is asked to sell. */
export function toPurchase(item: StoreItem, yes: Yes): ServerRecord {
  const isDiscounted = item.discount !== undefined;
  const common = {
    id: item.id,
    name: item.name,
    description: item.description,
    price: item.price,
    order: item.order,
    payment_category_id: item.payment_category_id,
    service_category_id: item.service_category_id,
    service_category_name: item.service_category_name,
    mode: item.type,
    item_id: item.id,
    has_discounts: item.has_discounts,
    discount_id: item.discountId,
    promocode: isDiscounted ? item.promoCode : undefined,
    total: item.total,
    is_full_price_discount: item.isFullDiscount,
    discount: item.discountPrice,
    terms_key: item.terms_key,
    ...yes,
  };
  if (item.type === 'product') return common;
  const { count_sessions, count_classes } = item;
  if (item.type === 'package') return { ...common, count_sessions, count_classes };
  const lastDay = lastDayOf(item);
  return {
    ...common,
    count_sessions,
    count_classes,
    duration: item.duration,
    duration_f: item.duration_f,
    price_title: item.price_title,
    minimal_term: item.minimal_term,
    membership_full_cost: item.membership_full_cost,
    membership_once_off_purchase: item.membership_once_off_purchase,
    payment_period: item.payment_period,
    payment_period_title: item.payment_period_title,
    membership_start_date: item.startDate,
    expiry_date: lastDay && format('dd MMMM, yyyy', lastDay),
  };
}

/** The same for a form in which the client gives a way to pay. What is paid once is paid today. */
export function toBuyItem(item: StoreItem, yes: Yes, isPaysmart: boolean): BuyItem {
  const upfront = upfrontOf(item);
  const common = {
    id: item.id,
    name: item.name,
    total: upfront ?? item.total,
    discountId: item.discountId,
    purchase: toPurchase(item, yes),
  };
  if (item.type === 'membership' && upfront === undefined) {
    const { startDate, unlimited_membership, term_count, payment_period } = item;
    return { ...common, startDate, unlimited_membership, term_count, payment_period };
  }
  if (isPaysmart) return { ...common, startDate: toDay(now()) };
  return item.type === 'membership' ? { ...common, startDate: item.startDate } : common;
}
