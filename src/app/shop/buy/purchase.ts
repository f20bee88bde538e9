import type { ServerRecord } from '@core/data/reply';
import type { Question } from '@core/feedback/alert.service';
import { now } from '@core/records/clock';
import { DATE_TIME_PATTERN, format, toDay } from '@core/records/days';
import { markup } from '@core/records/markup';
import { roundMoney } from '@core/records/money';
import { daysLater } from '@core/records/periods';
import { addDays } from '@core/records/plain-days';
import { counted } from '@core/records/texts';
import type { BuyItem } from '@app/gateways/client-pay';
import { declinedNote } from '@app/packages/declined-note';
import type { StoreItem, StoreMembershipModel } from '../store-item.model';

/** The last day of a membership. Undefined if it renews until cancelled, or if its term is invalid. */
export function lastDayOf(membership: StoreMembershipModel): string | undefined {
  const { startDate, payment_period, unlimited_membership, term_count } = membership;
  if (!startDate || unlimited_membership || !term_count || !Number(payment_period)) return undefined;
  return addDays(daysLater(startDate, String(payment_period), term_count), -1);
}

/** The price of a whole membership paid upfront. Undefined if it is paid per period. */
const upfrontPrice = (item: StoreItem): number | undefined =>
  item.type === 'membership' && item.membership_once_off_purchase ? item.totalFullCost : undefined;

/** Asks the client to confirm what they buy, at which price, and when they pay. */
export function confirmationQuestion(item: StoreItem, priceOf: (amount: number) => string): string {
  const upfront = upfrontPrice(item);
  const isByPeriod = item.type === 'membership' && upfront === undefined;
  const per = isByPeriod && item.termPeriodStr ? ` per ${item.termPeriodStr.toLowerCase()}` : '';
  const what =
    upfront === undefined
      ? `${item.type} for ${priceOf(item.total)}${per}`
      : `membership with upfront payment ${priceOf(upfront)}`;
  const discount = item.discount ? markup` (${item.discountStr})` : '';
  const isLater = isByPeriod && toDay(item.startDate) !== toDay(now());
  const when = isLater ? '' : `<br/>The ${isByPeriod ? 'first ' : ''}payment will be processed immediately.`;
  const commitment = isByPeriod ? commitmentText(item, priceOf) : '';
  return `Are you sure you want to purchase this ${what}${discount}?${commitment && `<br/>${commitment}`}${when}`;
}

/** How many payments the client commits to, and their total. */
function commitmentText(
  { unlimited_membership, minimal_term, term_count, total }: StoreMembershipModel,
  priceOf: (amount: number) => string,
): string {
  if (unlimited_membership) {
    const minimum = Number(minimal_term);
    const earliest = minimum > 0 ? `, which is possible after ${counted(minimum, 'payment')}` : '';
    return `You'll pay this until the membership is cancelled${earliest}.`;
  }
  return term_count && term_count > 1
    ? `You'll pay this ${term_count} times, ${priceOf(roundMoney(total * term_count))} in total.`
    : '';
}

/** The client's agreement to a purchase. */
export interface Consent {
  /** Identifies the purchase, so that a repeated request doesn't buy the item twice. */
  readonly purchase_key: string;
  /** Whether the client already had this item. Absent if that wasn't checked. */
  readonly has_duplicate?: 0 | 1;
  /** When the client last got this item. The service rejects the purchase if there has been another one since. */
  readonly latest?: string;
}

/** When the client last got an item. This may be a purchase whose reply was lost, or one by a family member. */
export interface LastPurchase {
  readonly latest?: string;
  /** The last day of a membership, or null if it continues until it is cancelled. */
  readonly ends?: string | null;
  /** The day on which its declined payment will be tried again. */
  readonly retry_on?: string;
}

/**
 * Asks a client who already has an item whether to buy another one. `unanswered` is the previous attempt to buy it, if no
 * reply arrived.
 */
export function duplicateQuestion(
  { type, name }: StoreItem,
  { latest, ends, retry_on }: LastPurchase,
  unanswered?: Consent,
): Question {
  const time = latest && format('d MMMM yyyy, h:mm a', latest, DATE_TIME_PATTERN);
  // That attempt has probably bought it. Say so, as the client would pay twice by agreeing again.
  if (time && unanswered?.has_duplicate !== undefined && latest !== unanswered.latest)
    return {
      header: 'Already bought',
      message: markup`"${name}" was bought on <b>${time}</b>. Do you want to buy another one?`,
      yes: 'Buy another',
    };
  const lines = [
    markup`It looks like you already have this ${type} assigned: "${name}"`,
    time && `You got the last one on <b>${time}</b>.`,
    retry_on && declinedNote(retry_on),
    ends && `It runs until <b>${format('d MMMM yyyy', ends)}</b>.`,
    ends === null && 'It continues until it is cancelled.',
    'Are you sure you wish to purchase another one?',
  ];
  return { message: lines.filter(Boolean).join('<br/>') };
}

/** The fields of a purchase request. */
export function toPurchase(item: StoreItem, consent: Consent): ServerRecord {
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
    ...consent,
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

/** The purchase as a payment method form needs it. Paysmart collects a one-off payment on the day of the purchase. */
export function toBuyItem(item: StoreItem, consent: Consent, isPaysmart: boolean): BuyItem {
  const upfront = upfrontPrice(item);
  const common = {
    id: item.id,
    name: item.name,
    total: upfront ?? item.total,
    discountId: item.discountId,
    purchase: toPurchase(item, consent),
  };
  if (item.type === 'membership' && upfront === undefined) {
    const { startDate, unlimited_membership, term_count, payment_period } = item;
    return { ...common, startDate, unlimited_membership, term_count, payment_period };
  }
  if (isPaysmart) return { ...common, startDate: toDay(now()) };
  return item.type === 'membership' ? { ...common, startDate: item.startDate } : common;
}
