import { percentOff } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { purchasesOf, promoCodes, SOLD_TYPES } from './sold.ts';
import type { PromoCode, Sold } from './sold.ts';

/** Remembers that a client has entered a valid promo code. */
interface KnownCode {
  readonly client_id: string;
  readonly discount_id: string;
}

const knownCodes = (context: Context): Collection<KnownCode> => context.collection('known_promo_code');

const isTyped = ({ promocode }: PromoCode, typed: unknown) =>
  promocode.toLowerCase() === text(typed).toLowerCase();

/**
 * The requested promo code, or null. Staff choose it from the list, but clients must have entered the code in the store,
 * as ids are easy to guess.
 */
function discountOn(item: Stored<Sold>, request: Fields, context: Context): Stored<PromoCode> | null {
  const id = idOf(request['discount_id']);
  if (!id) return null;
  const code = item.discounts_ids.includes(id) ? promoCodes(context).find(id) : undefined;
  if (!code || (context.isClient && !isKnown(context, id)))
    throw refuse("This discount code doesn't apply here.");
  // The limit doesn't apply to staff.
  if (context.isClient && isUsedUp(context, item, code)) throw refuse(USED_UP);
  return code;
}

const USED_UP = "You can't use this discount code again.";

/** Whether the signed-in client has bought this with the code as often as allowed. */
function isUsedUp(
  context: Context,
  item: Stored<Sold>,
  { id, subscription_type, since = '' }: Stored<PromoCode>,
): boolean {
  if (!item.allow_limit_discount) return false;
  const bought = purchasesOf(context, context.clientId, subscription_type, item.id).filter(
    ({ discount_id, sold_on }) => discount_id === id && sold_on >= since,
  );
  return bought.length >= item.allow_limit_discount;
}

const isKnown = (context: Context, id: string) =>
  knownCodes(context).where(
    ({ client_id, discount_id }) => client_id === context.clientId && discount_id === id,
  ).length > 0;

/** Returns the discount for a code that a client enters in the store. */
export function checkCode(request: Fields, context: Context): object {
  const type = SOLD_TYPES.find((each) => each === request['mode']);
  const items = context.collection<Sold>(type ?? '');
  const item = items.find(request['item_id']);
  const codes = item?.allow_purchase ? item.discounts_ids.map((id) => promoCodes(context).find(id)) : [];
  const code = codes.find((each) => each && isTyped(each, request['promocode']));
  if (!item || !code) return { fail: 'Invalid code, please try again or contact your trainer' };
  if (isUsedUp(context, item, code)) return { fail: USED_UP, discount_id: code.id };
  if (!isKnown(context, code.id)) knownCodes(context).add({ client_id: context.self, discount_id: code.id });
  return { success: `Discount ${code.discount}%`, discount: code.discount, discount_id: code.id };
}

/** The price of a sale, after the discount of the requested promo code. */
export function costOf(price: number, item: Stored<Sold>, request: Fields, context: Context) {
  const code = discountOn(item, request, context);
  const subscription_discount = code?.discount ?? 0;
  const owing = percentOff(price, subscription_discount);
  return { price, owing, discount_id: code?.id ?? null, subscription_discount };
}
